-- Windows show this space under a translated name.
INSERT INTO `space` (`name`, `is_default`, `description`, `created_at`, `updated_at`)
VALUES ('Default', true, '', strftime('%Y-%m-%dT%H:%M:%fZ', 'now'), strftime('%Y-%m-%dT%H:%M:%fZ', 'now'));
