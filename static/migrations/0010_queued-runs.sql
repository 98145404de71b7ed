CREATE TABLE `queued_run` (
	`run_history_id` integer PRIMARY KEY NOT NULL,
	`tries` integer DEFAULT 0 NOT NULL
);
