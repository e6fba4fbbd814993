/*
 * Supplies the wording and the badges of the primitive tool. Each badge turns a choice into a new
 * draft, and two of them wrap a ready-made badge to adjust the draft further: after a shape is
 * chosen it is placed again, and after an operation its side is reconsidered.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { BODY_OPERATIONS } from "#foundation/model/feature-kinds/body-operation.ts";
import { PRIMITIVE_SHAPE_LABELS } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";
import { choiceBadge } from "#store/tools/choice-badge.ts";
import { bodyBeneath, withAutoSide } from "#store/tools/draft-on-plane.ts";
import { operationBadge } from "#store/tools/draft-operation.ts";
import type { DraftBadge, DraftMeta } from "#store/tools/draft-tool.ts";

import { standingAt, type PrimitiveDraft } from "./draft.ts";
import { defaultPrimitiveSizes } from "./sizes.ts";

export const primitiveSideLabels = ({ kind }: PlaneRef): Readonly<Record<"out" | "in", string>> =>
  kind === "face" ? { out: "Outward", in: "Into face" } : { out: "Above", in: "Below" };

export const primitiveMeta = ({ shape, plane }: PrimitiveDraft): DraftMeta => ({
  label: PRIMITIVE_SHAPE_LABELS[shape],
  shortcut: "",
  prompt:
    plane.kind === "face"
      ? "On the face: drag the arrows or type sizes; click another face or a construction plane to move it."
      : "Click a planar face or a construction plane to place it there; drag the arrows or type sizes.",
});

export function primitiveBadges(shown: PrimitiveDraft): readonly DraftBadge<PrimitiveDraft>[] {
  // Its `apply` is wrapped below in withAutoSide, so choosing Cut can turn the shape into the
  // face, unless `sideLocked` was set by the Side badge.
  const operation = operationBadge(shown, BODY_OPERATIONS, bodyBeneath(shown));
  const shapeBadge: DraftBadge<PrimitiveDraft> = choiceBadge({
    ariaLabel: "Shape",
    value: shown.shape,
    labels: PRIMITIVE_SHAPE_LABELS,
    // The radius alone is carried over. A box typed as 7 by 11 loses those sizes on a change of
    // shape, while going to a cone and back restores what the radius gives.
    choose: (shape, { sizes }) => ({ shape, sizes: defaultPrimitiveSizes(shape, sizes.radius) }),
  });
  return [
    {
      ...shapeBadge,
      apply(...choice) {
        // The choice must be applied first, so that standingAt works with the new shape and sizes.
        const draft = shapeBadge.apply(...choice);
        return standingAt(draft, draft);
      },
    },
    { ...operation, apply: (...choice) => withAutoSide(operation.apply(...choice)) },
    {
      ariaLabel: "Side",
      value: shown.flip ? "in" : "out",
      options: optionsOf(primitiveSideLabels(shown.plane)),
      // Choosing the side that it has already is a choice too.
      apply: (draft, side) => withFields(draft, { sideLocked: true, flip: side === "in" || undefined }),
    },
  ];
}
