ALTER TABLE `watch_task` ADD `is_cleared` integer DEFAULT false NOT NULL;--> statement-breakpoint
UPDATE `watch_task` SET `is_cleared` = 1 WHERE `file_sound` = '';--> statement-breakpoint
ALTER TABLE `watch_task` DROP COLUMN `file_sound`;