ALTER TABLE `watch_task` ADD `exported_file_hash` text(64);--> statement-breakpoint
ALTER TABLE `watch_task` ADD `awaits_hand_over` integer DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE `watch_task` ADD `crashes` integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE `watch_task` ADD `file_origin` integer;--> statement-breakpoint
ALTER TABLE `watch_task` ADD `file_modified_at` integer;--> statement-breakpoint
CREATE INDEX `watch_task_file_origin_idx` ON `watch_task` (`file_origin`);--> statement-breakpoint
CREATE INDEX `watch_task_hand_over_idx` ON `watch_task` (`awaits_hand_over`);