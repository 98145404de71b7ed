CREATE TABLE `ai_chat_message` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`ai_chat_id` integer NOT NULL,
	`finished` integer DEFAULT false NOT NULL,
	`failed` integer DEFAULT false NOT NULL,
	`role` text(255) NOT NULL,
	`content` text DEFAULT '' NOT NULL,
	`is_hidden` integer DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE `ai_chat` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`media_id` integer,
	`run_history_id` integer,
	`ai_service_id` integer,
	`title` text(255) NOT NULL,
	`space_id` integer DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE INDEX `media_id_index` ON `ai_chat` (`media_id`);--> statement-breakpoint
CREATE INDEX `run_history_id_index` ON `ai_chat` (`run_history_id`);--> statement-breakpoint
CREATE TABLE `ai_prompt` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`name` text(255) NOT NULL,
	`content` text(5000) DEFAULT '' NOT NULL,
	`category` text(255) DEFAULT '' NOT NULL,
	`failed` integer DEFAULT false NOT NULL
);
--> statement-breakpoint
CREATE TABLE `ai_service` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`name` text(255) NOT NULL,
	`api_key` text(1000) DEFAULT '' NOT NULL,
	`base_url` text(1000) DEFAULT '' NOT NULL,
	`model` text(1000) DEFAULT '' NOT NULL,
	`service` text(255) NOT NULL
);
--> statement-breakpoint
CREATE TABLE `dictation_history` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`start_time` integer NOT NULL,
	`end_time` integer NOT NULL,
	`content` text DEFAULT '' NOT NULL,
	`ai_output` text DEFAULT '',
	`ai_service_id` text(255),
	`ai_prompt_id` text(255),
	`language` text(50) NOT NULL,
	`model` text(50) NOT NULL,
	`space_id` integer DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE INDEX `start_time_index` ON `dictation_history` (`start_time`);--> statement-breakpoint
CREATE TABLE `dictation_prompt` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`name` text(255) NOT NULL,
	`content` text(5000) DEFAULT '' NOT NULL,
	`is_input` integer DEFAULT true NOT NULL
);
--> statement-breakpoint
CREATE TABLE `media` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`name` text(255) NOT NULL,
	`summary` text(5000) DEFAULT '' NOT NULL,
	`file_path` text(5000) NOT NULL,
	`file_type` text(255) NOT NULL,
	`file_duration` integer DEFAULT 0 NOT NULL,
	`wav_file_path` text(5000) DEFAULT '' NOT NULL,
	`is_video` integer DEFAULT false NOT NULL,
	`current_run_history_id` integer,
	`space_id` integer DEFAULT 0 NOT NULL,
	`detected_language` text
);
--> statement-breakpoint
CREATE INDEX `name_index` ON `media` (`name`);--> statement-breakpoint
CREATE INDEX `media_space_index` ON `media` (`space_id`,`deleted`,`updated_at`);--> statement-breakpoint
CREATE INDEX `media_updated_at_index` ON `media` (`updated_at`);--> statement-breakpoint
CREATE INDEX `media_file_path_index` ON `media` (`file_path`);--> statement-breakpoint
CREATE INDEX `media_wav_file_path_index` ON `media` (`wav_file_path`);--> statement-breakpoint
CREATE TABLE `note` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`media_id` integer NOT NULL,
	`space_id` integer DEFAULT 0 NOT NULL,
	`content` text NOT NULL
);
--> statement-breakpoint
CREATE INDEX `note_media_index` ON `note` (`media_id`);--> statement-breakpoint
CREATE TABLE `run_history` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`media_id` integer NOT NULL,
	`run_duration` integer DEFAULT 0 NOT NULL,
	`finished` integer DEFAULT false NOT NULL,
	`failed` integer DEFAULT false NOT NULL,
	`start_date` text,
	`end_date` text,
	`whisper_params` text NOT NULL,
	`translation_meta` text,
	`speaker_diarization_result` text,
	`translation` text,
	`failed_log` text,
	`run_log` text,
	`transcript` text NOT NULL,
	`run_result` text,
	`edited_transcript` text
);
--> statement-breakpoint
CREATE INDEX `run_history_media_index` ON `run_history` (`media_id`,`deleted`,`updated_at`);--> statement-breakpoint
CREATE TABLE `space` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`name` text(255) NOT NULL,
	`is_default` integer DEFAULT false NOT NULL,
	`description` text(1000) DEFAULT ''
);
--> statement-breakpoint
CREATE INDEX `space_name_index` ON `space` (`name`);--> statement-breakpoint
CREATE INDEX `space_is_default_index` ON `space` (`is_default`);--> statement-breakpoint
CREATE TABLE `link_transcription_task` (
	`id` text(36) PRIMARY KEY NOT NULL,
	`created_at` integer DEFAULT (unixepoch()) NOT NULL,
	`updated_at` integer DEFAULT (unixepoch()) NOT NULL,
	`completed_at` integer,
	`url` text(2048) NOT NULL,
	`platform` text(50),
	`video_id` text(100),
	`title` text(500),
	`thumbnail` text(2048),
	`duration` integer,
	`uploader` text(255),
	`recognition_at` integer,
	`recognition` text,
	`selected_format` text,
	`transcription_params_snapshot` text,
	`downloaded_file_path` text(5000) DEFAULT '',
	`status` text DEFAULT 'recognizing' NOT NULL,
	`error_type` text(50),
	`error_message` text(500),
	`retry_attempts` integer DEFAULT 0 NOT NULL,
	`skip_transcription` integer DEFAULT false NOT NULL,
	`transcript_id` text(36) DEFAULT '',
	`space_id` integer DEFAULT 0 NOT NULL
);
--> statement-breakpoint
CREATE INDEX `task_status_idx` ON `link_transcription_task` (`status`);--> statement-breakpoint
CREATE INDEX `task_url_idx` ON `link_transcription_task` (`url`);--> statement-breakpoint
CREATE INDEX `task_platform_idx` ON `link_transcription_task` (`platform`);--> statement-breakpoint
CREATE INDEX `task_created_at_idx` ON `link_transcription_task` (`created_at`);--> statement-breakpoint
CREATE INDEX `task_space_id_idx` ON `link_transcription_task` (`space_id`);--> statement-breakpoint
CREATE INDEX `task_transcript_idx` ON `link_transcription_task` (`transcript_id`);--> statement-breakpoint
CREATE INDEX `task_completed_at_idx` ON `link_transcription_task` (`completed_at`);--> statement-breakpoint
CREATE INDEX `task_platform_status_idx` ON `link_transcription_task` (`platform`,`status`);--> statement-breakpoint
CREATE INDEX `task_created_status_idx` ON `link_transcription_task` (`created_at`,`status`);--> statement-breakpoint
CREATE INDEX `task_space_status_idx` ON `link_transcription_task` (`space_id`,`status`);--> statement-breakpoint
CREATE INDEX `task_downloaded_file_path_idx` ON `link_transcription_task` (`downloaded_file_path`);--> statement-breakpoint
CREATE TABLE `link_transcription_transcript` (
	`id` text(36) PRIMARY KEY NOT NULL,
	`created_at` integer DEFAULT (unixepoch()) NOT NULL,
	`updated_at` integer DEFAULT (unixepoch()) NOT NULL,
	`task_id` text(36) NOT NULL,
	`status` text DEFAULT 'processing' NOT NULL,
	`language` text(20),
	`word_count` integer DEFAULT 0 NOT NULL,
	`duration` integer DEFAULT 0,
	`excerpt` text,
	`media_id` integer,
	`run_history_id` integer,
	`schema_version` integer DEFAULT 1 NOT NULL,
	`segments` text DEFAULT '[]' NOT NULL,
	`full_text` text
);
--> statement-breakpoint
CREATE INDEX `link_transcript_task_idx` ON `link_transcription_transcript` (`task_id`);--> statement-breakpoint
CREATE INDEX `link_transcript_status_idx` ON `link_transcription_transcript` (`status`);--> statement-breakpoint
CREATE INDEX `link_transcript_created_at_idx` ON `link_transcription_transcript` (`created_at`);--> statement-breakpoint
CREATE TABLE `watch_config` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`space_id` integer DEFAULT 0 NOT NULL,
	`folder_path` text(5000) NOT NULL,
	`name` text(255) NOT NULL,
	`whisper_params` text NOT NULL,
	`recursive` integer DEFAULT false NOT NULL,
	`recursive_include_hidden` integer DEFAULT false NOT NULL,
	`auto_export` integer DEFAULT false NOT NULL,
	`export_format` text DEFAULT 'Text',
	`export_path` text(5000) DEFAULT '',
	`delete_source_file` integer DEFAULT false NOT NULL,
	`system_notification` integer DEFAULT false NOT NULL,
	`status` text DEFAULT 'active' NOT NULL,
	`pause_reason` text
);
--> statement-breakpoint
CREATE UNIQUE INDEX `watch_config_folder_path_unique` ON `watch_config` (`folder_path`);--> statement-breakpoint
CREATE TABLE `watch_task` (
	`id` integer PRIMARY KEY AUTOINCREMENT NOT NULL,
	`created_at` text NOT NULL,
	`updated_at` text NOT NULL,
	`deleted` integer DEFAULT false NOT NULL,
	`watch_config_id` integer NOT NULL,
	`file_path` text(5000) NOT NULL,
	`file_name` text(255) NOT NULL,
	`file_hash` text(64) NOT NULL,
	`file_size` integer DEFAULT 0 NOT NULL,
	`file_duration` integer DEFAULT 0 NOT NULL,
	`wav_file_path` text(5000) DEFAULT '',
	`status` text DEFAULT 'pending' NOT NULL,
	`progress` integer DEFAULT 0 NOT NULL,
	`error_message` text,
	`duplicate_task_id` integer,
	`started_at` text,
	`completed_at` text,
	`transcripts` text
);
--> statement-breakpoint
CREATE INDEX `watch_task_config_id_idx` ON `watch_task` (`watch_config_id`);--> statement-breakpoint
CREATE INDEX `watch_task_file_hash_idx` ON `watch_task` (`file_hash`);--> statement-breakpoint
CREATE INDEX `watch_task_status_idx` ON `watch_task` (`status`);--> statement-breakpoint
CREATE INDEX `watch_task_file_path_idx` ON `watch_task` (`file_path`);--> statement-breakpoint
CREATE INDEX `watch_task_file_name_size_idx` ON `watch_task` (`file_name`,`file_size`);