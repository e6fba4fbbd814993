import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

/** The last row of a card whose tool refused something. */
export const problemNote = (problem: string | null | undefined): readonly ToolOption[] =>
  problem ? [{ kind: "note", id: "problem", label: "", text: problem, tone: "error" }] : [];
