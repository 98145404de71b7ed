DROP INDEX `watch_task_updated_at_idx`;--> statement-breakpoint
CREATE INDEX `watch_task_newest_idx` ON `watch_task` (`updated_at`);