/*
 * Collects the glyphs of an assembly's joints, and of a proposed joint if there is one, into a
 * single shape of coloured lines. The pose is solved once into a transform for each part; a
 * joint's axis at rest is then moved by the transform of its parent and handed to jointGlyph for
 * the polylines.
 */
import type { AssemblyJoint, JointKind, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { posePartTransforms, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { movedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import type { RestGeometry } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { bodyBoxes, partBodyIds } from "#foundation/model/assembly/part-boxes.ts";
import type { FlatBatch, Rgb } from "#view/render/frame.ts";
import { FlatShape } from "#view/scene/handles/flat-shape.ts";

import { jointGlyph } from "./joint-glyph.ts";

const LIVE: Rgb = [0.16, 0.55, 0.95];
const SELECTED: Rgb = [0.98, 0.55, 0.12];
const LOST: Rgb = [0.95, 0.78, 0.15];
const PROPOSED: Rgb = [0.25, 0.8, 0.45];

export interface ProposalGlyph {
  readonly kind: JointKind;
  readonly axis: ResolvedAxis;
  readonly bodyIds: readonly string[];
}

interface GlyphInput {
  readonly scene: AssemblyScene;
  readonly geometry: Pick<RestGeometry, "bodies">;
  readonly values: DofValues;
  readonly selected: readonly string[];
  readonly proposal: ProposalGlyph | null;
}

/** One batch of lines, or none. Each axis follows the part that its joint moves on. */
export function buildJointGlyphs({ scene, geometry, values, selected, proposal }: GlyphInput): readonly FlatBatch[] {
  const shape = new FlatShape();
  function draw(joint: Pick<AssemblyJoint, "kind" | "lead">, axis: ResolvedAxis, ids: readonly string[], colour: Rgb) {
    for (const points of jointGlyph(joint, axis, bodyBoxes(geometry, ids))) {
      // Cuts a polyline into separate segments, as a batch of lines takes its points in pairs: a,
      // b, c is doubled to a, a, b, b, c, c, and without its ends leaves a-b and b-c.
      shape.add(points.flatMap((point) => [point, point]).slice(1, -1), colour, 1);
    }
  }

  const transforms = posePartTransforms(scene, values);
  for (const joint of scene.assembly.joints) {
    const live = scene.axes.axes.get(joint.id);
    // An axis that can't be resolved now is drawn where it was last known. A joint with neither
    // has no place to be drawn.
    const rest = live ?? joint.lastAxis;
    if (joint.suppressed || !rest) continue;
    const moved = transforms.get(componentRefKey(joint.parent));
    // A parent without a transform leaves the axis at rest.
    const axis = moved ? movedAxis(rest, moved) : rest;
    const colour = selected.includes(joint.id) ? SELECTED : LIVE;
    // A lost axis keeps its own colour even when its joint is selected.
    draw(joint, axis, partBodyIds(scene, joint.child), live ? colour : LOST);
  }
  // The proposed axis is drawn as given, without a transform from the pose.
  if (proposal) draw(proposal, proposal.axis, proposal.bodyIds, PROPOSED);
  // Without the depth test the lines show through the bodies, inside which an axis mostly runs.
  return shape.batches("lines", { depthTest: false, noClip: true });
}
