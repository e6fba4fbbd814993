import type { FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import type { DraftBadge, DraftGuides, DraftHandle } from "#store/tools/draft-tool.ts";

/** One way to define a plane or an axis, as the tool collects it. */
export interface DatumMode<Draft extends FeatureDraft, Definition> {
  readonly label: string;
  /** What can be clicked besides bodies, construction geometry and the world's axes. */
  readonly alsoPicks?: "meshes" | "sketchLines";
  prompt(draft: Draft): string;
  /** Null for a click that it has no use for. */
  accept(pick: DraftPick, draft: Draft, evaluation: EvaluationResult): FieldChanges<Draft> | null;
  /** Null while something is missing. */
  definition(draft: Draft): Definition | null;
  badges?(draft: Draft): readonly DraftBadge<Draft>[];
  handle?(draft: Draft, evaluation: EvaluationResult): DraftHandle<Draft> | null;
  guides?(draft: Draft, evaluation: EvaluationResult): Partial<DraftGuides>;
}
