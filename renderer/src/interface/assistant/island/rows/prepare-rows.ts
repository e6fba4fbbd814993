import type { ChatRow, ChatRowOf } from "./chat-row.ts";

export type CommandRow = ChatRowOf<"command">;

export interface PreparedRows {
  readonly shown: readonly ChatRow[];
  /** Steps that are shown as one line, by the id of the first. */
  readonly groups: ReadonlyMap<string, readonly CommandRow[]>;
}

const QUIET_STATES = new Set(["starting", "ready", "running", "completed", "awaitingApproval"]);

const isHidden = (row: ChatRow): boolean =>
  row.kind === "usage" || (row.kind === "state" && QUIET_STATES.has(row.state));

const isFailure = (row: ChatRow | undefined): boolean =>
  row?.kind === "error" || (row?.kind === "state" && row.state === "failed");

/** Leaves out what tells people nothing, and joins steps that follow each other. */
export function prepareRows(rows: readonly ChatRow[]): PreparedRows {
  const shown: ChatRow[] = [];
  const groups = new Map<string, readonly CommandRow[]>();
  let run: CommandRow[] = [];
  for (const row of rows) {
    if (isHidden(row)) continue;
    if (row.kind !== "command") {
      run = [];
      // Programs report every attempt, then the reason, and at last only that they have ended.
      const isRepeated = isFailure(row) && isFailure(shown.at(-1));
      if (!isRepeated) shown.push(row);
      else if (row.kind === "error") shown[shown.length - 1] = row;
      continue;
    }
    run.push(row);
    const [first] = run;
    if (first === row) shown.push(row);
    else if (first) groups.set(first.id, run);
  }
  return { shown, groups };
}
