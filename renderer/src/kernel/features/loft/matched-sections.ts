/*
 * Prepares the stack of wires for a loft whose outlines must be cut alike. Guides and connectors
 * give the contacts, the contacts give the piece marks, and both feed the sides, which are checked
 * for folds before any wire is built. Each outline then becomes a cut section, followed by the
 * blended sections of the gap after it, so the wires come out in the order of travel.
 */
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import { pointOnEdgeAt } from "#kernel/library/geometry/edge-geometry.ts";
import type { TopoDS_Wire } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { ProfileSegment, ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { resolvePath } from "../path/resolve-path.ts";

import { findContacts } from "./contacts.ts";
import { endSlope } from "./end-directions.ts";
import type { LoftProfile } from "./loft-profile.ts";
import { pieceMarks } from "./piece-marks.ts";
import { blendedSection, cutOutline } from "./sections.ts";
import { LoftSides } from "./sides.ts";

export interface LoftStack {
  readonly wires: readonly TopoDS_Wire[];
  /** Of the first wire. */
  readonly segments: readonly ProfileSegment[];
}

/** The outlines cut into matching pieces, with sections between them that make the sides keep to the step's options. */
export function matchedSections(
  context: KernelContext,
  state: EvaluationState,
  feature: LoftFeature,
  outlines: readonly LoftProfile[],
  first: ResolvedProfile,
): LoftStack {
  const { guides = [], connectors = [], periodic, profiles: refs } = feature;
  const curves = guides.map((guide) => resolvePath(context, state, guide).curve);
  const contacts = findContacts(outlines, curves, connectors);
  const marks = pieceMarks(outlines, contacts);
  const slopeAt = (end: "start" | "end", index: number) => {
    // The index -1 picks the last profile, which works here because at() counts from the back.
    const [ref, outline] = [refs.at(index), outlines.at(index)];
    return feature[end] && ref && outline && endSlope(context, state, ref, outline, end);
  };
  const slopes = { startSlope: slopeAt("start", 0), endSlope: slopeAt("end", -1) };
  const sides = new LoftSides({ ...feature, outlines, contacts, marks, ...slopes });
  // Three outlines have the gaps 0 and 1 when open, and 0, 1 and 2 when periodic, as the last one
  // then leads back to the first.
  const gaps = [...outlines.keys()].slice(0, periodic ? undefined : -1);
  for (const gap of gaps) sides.checkFolds(gap);

  const sections = outlines.flatMap((outline, index) => {
    const cut = cutOutline(
      context,
      outline,
      marks.flatMap(({ ranges }) => ranges[index] ?? []),
    );
    const shares = gaps.includes(index) ? sides.sharesIn(index) : [];
    return [cut].concat(shares.map((share) => blendedSection(context, sides.sectionAt(index, share))));
  });
  const wires = sections.map(({ wire }) => wire);
  const segments = (sections[0]?.edges ?? []).map((edge, mark) => {
    // Edge and mark share an index, and the mark's leg on the first outline leads back to its
    // sketch segment. A leg cut in two names the same segment twice; a miss on the way ends at -1,
    // which finds nothing and falls back to "piece".
    const position = outlines[0]?.legSegments[marks[mark]?.ranges[0]?.leg ?? -1] ?? -1;
    return {
      edge,
      segment: first.segments[position]?.segment ?? "piece",
      midpoint: pointOnEdgeAt(context.oc, edge, 0.5),
    };
  });
  // The first wire is repeated at the end to close the ring.
  return { wires: periodic ? [...wires, ...wires.slice(0, 1)] : wires, segments };
}
