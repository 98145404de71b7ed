ALTER TABLE `link_transcription_task` ADD `waits_for` text;--> statement-breakpoint
ALTER TABLE `watch_task` ADD `waits_for` text;--> statement-breakpoint
CREATE INDEX `watch_task_waits_for_idx` ON `watch_task` (`waits_for`);--> statement-breakpoint
UPDATE `watch_task` SET `waits_for` = CASE `error_message`
	WHEN 'watch.fsErrors.fileNotFound' THEN 'file'
	WHEN 'watch.fsErrors.folderNotFound' THEN 'folder'
	WHEN 'error.diskFull' THEN 'room'
	WHEN 'error.invalidModel' THEN 'model'
	ELSE 'export_folder' END
WHERE (`status` = 'failed' AND `error_message` IN (
	'watch.fsErrors.fileNotFound', 'watch.fsErrors.folderNotFound', 'error.diskFull', 'error.invalidModel'
)) OR (`status` IN ('failed', 'completed') AND `error_message` IN (
	'watch.fsErrors.exportDirCreateFailed', 'watch.fsErrors.exportDirNotFolder',
	'watch.fsErrors.exportDirNoPermission', 'watch.fsErrors.exportDiskFull'
));--> statement-breakpoint
UPDATE `link_transcription_task` SET `waits_for` = CASE
	WHEN `error_message` LIKE '%errorMessages.siteUnreachable%' THEN 'connection' ELSE 'folder' END
WHERE `status` = 'error' AND (
	`error_message` LIKE '%errorMessages.siteUnreachable%' OR `error_message` LIKE '%errorMessages.folderUnreachable%'
);
