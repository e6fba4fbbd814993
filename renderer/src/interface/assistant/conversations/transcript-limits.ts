/*
 * Keeps single texts and whole transcripts within the bounds of what a project stores.
 */
import {
  MAX_SESSION_RECORDS,
  TRANSCRIPT_TEXT_LIMIT,
  type StoredRecord,
} from "#foundation/model/assistant/assistant-session.ts";

export const shortenText = (text: string, limit = TRANSCRIPT_TEXT_LIMIT): string =>
  text.length > limit ? `${text.slice(0, limit)}\n… (shortened)` : text;

/** The newest records; where older ones are missing, the first says so. */
export function trimTranscript(records: readonly StoredRecord[]): readonly StoredRecord[] {
  if (records.length <= MAX_SESSION_RECORDS) return [...records];
  // One place is left for the marker: with a limit of 400, 401 records lose two, and 399 stay
  // behind it.
  const kept = records.slice(1 - MAX_SESSION_RECORDS);
  const [first] = kept;
  const marker: StoredRecord = {
    kind: "state",
    id: `trimmed-${first?.id}`,
    state: "trimmed",
    detail: "Earlier messages of this session were removed to keep the project file small.",
    at: first?.at ?? "",
  };
  return [marker, ...kept];
}
