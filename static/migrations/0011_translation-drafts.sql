CREATE TABLE `translation_draft` (
	`run_history_id` integer PRIMARY KEY NOT NULL,
	`translation_meta` text NOT NULL,
	`translation` text NOT NULL
);
