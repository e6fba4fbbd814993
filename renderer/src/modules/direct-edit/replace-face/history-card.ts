/*
 * Sums up a face replacement in one note and adds a choice of side when the replacing face isn't
 * planar.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { ReplaceFaceFeature } from "#foundation/model/feature-kinds/direct-edit/replace-face.ts";
import { isPlanarFaceRef, type SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

const SURFACE_ADJECTIVES: Readonly<Record<SurfaceKind, string>> = {
  plane: "planar",
  cylinder: "cylindrical",
  cone: "conical",
  sphere: "spherical",
  torus: "toroidal",
  other: "free-form",
};

export function replaceFaceRows(step: ReplaceFaceFeature): readonly StepRow[] {
  const { faces, target, flip, follow } = step;
  const replaced = `${countText(faces.length, "face")} extended or trimmed`;
  // For a cylinder as target the note ends in "to the cylindrical replacing face".
  const note = `${replaced} to the ${SURFACE_ADJECTIVES[target.signature.surface]} replacing face`;
  const alignment = stepChoice(step, {
    label: "Alignment",
    purpose: "alignment",
    value: flip ? "far" : "near",
    labels: { near: "Near side", far: "Flip alignment" },
    // The near side is written as undefined rather than false, as the tool's own badge does.
    choose: (side) => ({ flip: side === "far" || undefined }),
  });
  // A planar target gets no alignment row, in step with the tool, which stores a flip only for
  // other surfaces.
  return [{ note: follow ? `${note}, neighbours following` : note }, ...(isPlanarFaceRef(target) ? [] : [alignment])];
}
