ALTER TABLE `watch_config` ADD `is_undecided` integer DEFAULT false NOT NULL;--> statement-breakpoint
UPDATE `watch_config` SET `is_undecided` = 1;