ALTER TABLE `link_transcription_task` ADD `initial_transcription_plan` text;--> statement-breakpoint
ALTER TABLE `link_transcription_task` ADD `pending_initial_transcription_config` integer DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE `link_transcription_task` ADD `is_underway` integer DEFAULT false NOT NULL;--> statement-breakpoint
ALTER TABLE `link_transcription_task` ADD `crashes` integer DEFAULT 0 NOT NULL;--> statement-breakpoint
CREATE INDEX `task_underway_idx` ON `link_transcription_task` (`is_underway`);