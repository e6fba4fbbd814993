import type { BodyRecord, EvaluationState } from "./evaluation-state.ts";

/** Given in turn. */
export const BODY_COLORS = [
  "#B8BCC2",
  "#9AAE9B",
  "#C7AE8E",
  "#AEA6B6",
  "#B79690",
  "#A0B0A6",
  "#C2B79E",
  "#A8A29A",
] as const;

/** Puts a new body into the model; one with a colour of its own uses up a turn as well. */
export function addBody(state: EvaluationState, body: Omit<BodyRecord, "color">, color?: string): BodyRecord {
  const record: BodyRecord = { ...body, color: color ?? nextBodyColor(state) };
  state.createdCount += 1;
  state.bodies.set(record.id, record);
  state.order.push(record.id);
  state.touch(record.id);
  return record;
}

const nextBodyColor = ({ createdCount }: EvaluationState): string =>
  BODY_COLORS[createdCount % BODY_COLORS.length] ?? BODY_COLORS[0];
