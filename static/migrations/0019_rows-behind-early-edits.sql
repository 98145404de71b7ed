-- Rows could be edited while later ones were still to come, which the edited copy then hid. It was made too early if
-- nothing has changed since the run ended.
UPDATE `run_history` SET `edited_transcript` = (
  SELECT json_group_array(json(`row`)) FROM (
    SELECT `value` AS `row` FROM json_each(`run_history`.`edited_transcript`)
    UNION ALL
    SELECT `value` FROM json_each(`run_history`.`transcript`) WHERE `value` ->> '$.stop' > (
      SELECT coalesce(max(`value` ->> '$.stop'), 0) FROM json_each(`run_history`.`edited_transcript`)
    )
  )
) WHERE `edited_transcript` IS NOT NULL AND julianday(`updated_at`) - julianday(`end_date`) BETWEEN 0 AND 1.0 / 86400;
