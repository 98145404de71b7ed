ALTER TABLE `watch_task` ADD `heard_with` text;--> statement-breakpoint
UPDATE `watch_task` SET `heard_with` = (SELECT `whisper_params` FROM `watch_config` WHERE `watch_config`.`id` = `watch_config_id`)
WHERE `status` = 'completed';
