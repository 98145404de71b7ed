UPDATE `watch_task` SET `waits_for` = 'export_folder' WHERE `awaits_hand_over` = 1;--> statement-breakpoint
DROP INDEX `watch_task_message_idx`;--> statement-breakpoint
DROP INDEX `watch_task_hand_over_idx`;--> statement-breakpoint
ALTER TABLE `watch_task` DROP COLUMN `awaits_hand_over`;