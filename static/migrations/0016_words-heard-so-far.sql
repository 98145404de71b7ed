CREATE TABLE `heard_words` (
	`id` integer PRIMARY KEY NOT NULL,
	`sound` text NOT NULL,
	`basis` text NOT NULL,
	`language` text,
	`segments` text NOT NULL
);
