import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { RecognitionMode, RecognitionPlan } from "./run-recognition.ts";

export const UNRECOGNIZED = "unrecognized";

export interface RecognitionSession {
  readonly bodyId: string;
  readonly bodyName: string;
  readonly phase: "running" | "ready" | "failed";
  readonly progress: string;
  /** While a job runs, that of the job before. */
  readonly plan: RecognitionPlan | null;
  readonly error: string | null;
  /** What Apply inserts. */
  readonly mode: RecognitionMode;
  /** Ids of the features that the user switched off. */
  readonly excluded: readonly string[];
  readonly patterns: boolean;
  readonly threads: boolean;
  /** What the view highlights: a feature's id, or `UNRECOGNIZED`. */
  readonly focus: string | null;
  /** The very list that the latest job was started for. */
  readonly features: readonly FeatureRecord[];
}

export function enabledHandleSteps({ plan, excluded }: RecognitionSession): readonly FeatureRecord[] {
  const off = new Set(excluded.flatMap((id) => plan?.handles.stepsByFeature[id] ?? []));
  return plan?.handles.steps.filter(({ id }) => !off.has(id)) ?? [];
}

/** Why Apply is not possible. */
export function recognitionBlockReason(session: RecognitionSession | null): string | null {
  if (session?.phase === "running") return "Recognition is still running";
  if (!session?.plan) return session?.error ?? "Nothing recognised";
  const { rebuild, recognition } = session.plan;
  if (session.mode === "handles") {
    return enabledHandleSteps(session).length === 0 ? "No edit handles for the features switched on" : null;
  }
  if (!rebuild.ok) return rebuild.reason ?? "The rebuild does not match the part";
  const off = recognition.features.filter(({ id, faces }) => faces.length > 0 && session.excluded.includes(id));
  return off.length > 0
    ? `The rebuild needs every feature (switched off: ${off.map(({ label }) => label).join(", ")})`
    : null;
}
