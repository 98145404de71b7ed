DROP INDEX `ai_chat_message_chat_index`;--> statement-breakpoint
CREATE INDEX `ai_chat_message_count_index` ON `ai_chat_message` (`ai_chat_id`,`deleted`,`is_hidden`);--> statement-breakpoint
DROP INDEX `task_space_id_idx`;--> statement-breakpoint
CREATE INDEX `task_space_created_idx` ON `link_transcription_task` (`space_id`,`created_at`);--> statement-breakpoint
DROP INDEX `watch_task_config_id_idx`;--> statement-breakpoint
CREATE INDEX `watch_task_updated_at_idx` ON `watch_task` (`deleted`,`updated_at`);--> statement-breakpoint
CREATE INDEX `watch_task_config_id_idx` ON `watch_task` (`watch_config_id`,`status`);--> statement-breakpoint
CREATE INDEX `ai_chat_space_index` ON `ai_chat` (`space_id`,`deleted`,`updated_at`);--> statement-breakpoint
CREATE INDEX `dictation_created_index` ON `dictation_history` (`deleted`,`created_at`);--> statement-breakpoint
CREATE INDEX `dictation_space_index` ON `dictation_history` (`space_id`,`deleted`,`created_at`);