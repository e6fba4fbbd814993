/*
 * Moves the faces of a solid outwards by a clearance and carries the open faces and wall
 * thicknesses over to the result. Faces are known by their positions, which may change when a
 * shape is rebuilt, so both ways of growing also tell which new faces came from which old one. The
 * library's offset of the whole solid is tried first; where that gives null, a layer as thick as
 * the clearance is built outside the solid and joined to it. The second way finds the origins of
 * the faces by measuring.
 */
import { vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails, unlessStepFails } from "#kernel/model/unless-it-fails.ts";
import { OFFSET_TOLERANCE, offsetShapeByJoin } from "#kernel/operations/offset-shape.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";
import type { FaceName, FaceRecord } from "#kernel/topology/face-record.ts";

import { shellByFace } from "./by-face/shell-by-face.ts";
import { requireSoundWalls } from "./checks/require-sound-walls.ts";
import { wallsFit, wallsOf, type Walls } from "./checks/walls-fit.ts";
import type { Hollowing } from "./read-shell.ts";
import { shellAround } from "./shell-around.ts";

/** Leaves the clearance between the solid and the case that is to be built round it; faces keep their names. */
export async function growSolid(
  context: KernelContext,
  state: EvaluationState,
  featureId: string,
  { solid, openFaces, thicknesses }: Hollowing,
  clearance: number,
): Promise<Hollowing> {
  const grown =
    offsetSolid(context, featureId, solid, clearance) ?? (await joinLayer(context, state, featureId, solid, clearance));
  if (!grown) return context.fail(`Shell failed: the ${clearance} mm clearance offset could not be built`);
  const { successors } = grown;
  // One open face without a successor is enough to fail, as the case would be closed there. A face
  // that merely has its own thickness may vanish: its entry is dropped below.
  if ([...openFaces].some((face) => !successors[face]?.length)) {
    context.fail("Shell failed: an open face was lost by the clearance offset");
  }
  // With successors [[0], [2, 3], [1]], an open face 1 becomes the open faces 2 and 3, and a
  // thickness set for face 1 goes to both.
  return {
    solid: grown,
    openFaces: new Set([...openFaces].flatMap((face) => successors[face] ?? [])),
    thicknesses: new Map(
      [...thicknesses].flatMap(([face, thickness]) =>
        (successors[face] ?? []).map((grownFace) => [grownFace, thickness]),
      ),
    ),
  };
}

interface GrownSolid extends NamedShape {
  /**
   * Indexed by position in the solid before it grew; each entry holds positions in the grown one,
   * and is empty for a face that is gone.
   */
  readonly successors: Walls;
}

/**
 * Null is no error yet: growSolid then goes on to joinLayer.
 */
function offsetSolid(
  context: KernelContext,
  featureId: string,
  solid: NamedShape,
  clearance: number,
): GrownSolid | null {
  const { oc, describeShape, withKeys } = context;
  return unlessLibraryFails(context, () => {
    const { shape, history } = offsetShapeByJoin(oc, solid.shape, clearance);
    const geometry = describeShape(shape);
    const successors = wallsOf(context, solid, shape, history);
    // Must come after wallsOf, which still reads the history.
    history.free();
    // Each face starts as a new one; those that come from an old face get its name back in the
    // loop below, and the rest keep this key.
    const names = geometry.map((): FaceName => ({ key: `${featureId}:new`, aliases: [] }));
    for (const [index, name] of solid.faces.entries()) {
      for (const successor of successors[index] ?? []) names[successor] = name;
    }
    const grown = { shape, faces: withKeys(geometry, names), successors };
    return wallsFit(context, solid, new Set(), grown, successors, clearance) ? grown : null;
  });
}

/** Where faces that move run into each other: joins what lies that near to the solid. */
async function joinLayer(
  context: KernelContext,
  state: EvaluationState,
  featureId: string,
  solid: NamedShape,
  clearance: number,
): Promise<GrownSolid | null> {
  const piece = asPiece(solid);
  // Nothing open and no thickness of its own for any face, so that the layer goes round the whole
  // solid evenly.
  const request = { solid: piece, openFaces: new Set<number>(), thicknesses: new Map<number, number>() };
  const options = { featureId, thickness: clearance, outward: true };
  return unlessStepFails(async () => {
    const layer = await shellAround({ context, state, body: piece, request, options }, (around) =>
      Promise.resolve(shellByFace(around)),
    );
    if (!layer) return null;
    requireSoundWalls(context, request, layer, options);
    const grown = asPiece(piece);
    context.combine(grown, layer, "join", featureId, state.featureOrder);
    const { oc, topologyOf } = context;
    const skin = topologyOf(solid.shape).faces;
    // For each face of the grown solid the position of the old face it came from, or -1. Flat
    // faces are compared by their planes, others by a point on them.
    const origins = topologyOf(grown.shape).faces.map((face, index) => {
      // The middle of a flat face may lie in a hole.
      const flat = solid.faces.findIndex((other) => isAbove(grown.faces[index], other, clearance));
      if (flat >= 0) return flat;
      const { point, normal } = faceMidNormal(oc, face);
      // Goes back by the clearance against the normal: with 0.5 mm, a point on a cylinder grown
      // from radius 5 to 5.5 lands on the old cylinder again.
      const below = vecSub(point, vecScale(normal, clearance));
      return skin.findIndex((other) => pointToShapeDistance(oc, below, other) < OFFSET_TOLERANCE);
    });
    // An origin of -1 finds no old face, so the face keeps the name that the join gave it.
    const names = grown.faces.map((face, index) => solid.faces[origins[index] ?? -1] ?? face);
    return {
      shape: grown.shape,
      faces: context.withKeys(grown.faces, names),
      successors: solid.faces.map((_, face) => [...origins.keys()].filter((index) => origins[index] === face)),
    };
  });
}

/**
 * The distance counts along the normal alone, so the centroids may lie apart sideways. With a
 * clearance of 0.5, a face at z = 20.5 is above one at z = 20, but one at z = 19.5 is not.
 */
const isAbove = (face: FaceRecord | undefined, other: FaceRecord, distance: number): boolean =>
  !!face?.normal &&
  !!other.normal &&
  vecDot(face.normal, other.normal) > 1 - 1e-9 &&
  Math.abs(vecDot(vecSub(face.centroid, other.centroid), other.normal) - distance) < OFFSET_TOLERANCE;
