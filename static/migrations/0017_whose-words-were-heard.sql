ALTER TABLE `heard_words` RENAME COLUMN `sound` TO `owner`;
