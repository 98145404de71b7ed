ALTER TABLE `media` ADD `heard_file` text;--> statement-breakpoint
ALTER TABLE `watch_task` ADD `file_home` text;