DROP INDEX `watch_task_file_name_size_idx`;--> statement-breakpoint
CREATE INDEX `watch_task_known_file_idx` ON `watch_task` (`file_name`,`file_size`,`watch_config_id`);--> statement-breakpoint
CREATE INDEX `ai_chat_message_chat_index` ON `ai_chat_message` (`ai_chat_id`);