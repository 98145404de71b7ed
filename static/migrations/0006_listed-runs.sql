UPDATE `run_history` SET `translation_meta` = json_set(`translation_meta`, '$.progress', (
	SELECT CASE translated WHEN 0 THEN 0 WHEN total THEN 100 ELSE min(99, max(1, CAST(round(100.0 * translated / total) AS integer))) END
	FROM (
		SELECT count(*) FILTER (WHERE trim(value) <> '') AS translated,
			max(count(*), json_array_length(coalesce(`edited_transcript`, `transcript`))) AS total
		FROM json_each(`translation`)
	)
)) WHERE `translation_meta` ->> '$.status' <> 'completed';--> statement-breakpoint
CREATE INDEX `run_history_listed_index` ON `run_history` (`id`,`finished`,`failed`,"whisper_params" ->> '$.version',"whisper_params" ->> '$.engine',"whisper_params" ->> '$.model',"whisper_params" ->> '$.language',"whisper_params" ->> '$.vocalSeparation',"whisper_params" ->> '$.advances.vadMode',"translation_meta" ->> '$.status',"translation_meta" ->> '$.progress',"speaker_diarization_result" ->> '$.meta.speakerCount');