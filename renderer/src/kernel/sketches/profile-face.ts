import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import { withoutBridges } from "#foundation/model/profiles/following/whole-sides/without-bridges.ts";
import type { ProfileLoop, ProfilePiece, SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Wire } from "#kernel/library/oc.ts";
import { connectEdges, wireOf } from "#kernel/library/wires.ts";

import { pieceEdges } from "./piece-edges.ts";

export interface ProfileEdge {
  readonly edge: TopoDS_Edge;
  /** What the edge runs along. */
  readonly piece: ProfilePiece;
}

export interface ProfileFace {
  /** Planar, and its normal is that of the frame. */
  readonly face: TopoDS_Face;
  /** Of the outer loop and then of the holes, in order. */
  readonly edges: readonly ProfileEdge[];
}

/** Builds the face of a region with its holes; throws with the reason when the library can't. */
export function buildProfileFace(
  oc: Oc,
  frame: PlaneFrame,
  region: Pick<SketchProfile, "outer" | "holes">,
): ProfileFace {
  const { outer, holes } = withoutBridges(region);
  const { origin, u, v, normal } = frame;
  const mirrored = vecDot(vecCross(u, v), normal) < 0;
  const loops = [outer, ...holes].map((loop) => ({ loop, edges: loopEdges(oc, frame, loop) }));
  const [outerWire, ...holeWires] = loops.map(({ loop, edges }) => {
    const runsBackward = loop.area < 0 !== (loop !== outer);
    return joinEdges(oc, edges, runsBackward !== mirrored);
  });
  const plane = new oc.gp_Pln(new oc.gp_Pnt(...origin), new oc.gp_Dir(...normal));
  const maker = new oc.BRepBuilderAPI_MakeFace(plane, outerWire ?? new oc.TopoDS_Wire(), false);
  for (const wire of holeWires) maker.Add(wire);
  if (!maker.IsDone()) throw new Error("Failed to build the face. Your wire might be non planar.");
  return { face: maker.Face(), edges: loops.flatMap(({ edges }) => edges) };
}

const loopEdges = (oc: Oc, frame: PlaneFrame, { pieces }: ProfileLoop): readonly ProfileEdge[] =>
  pieces.flatMap((piece) => pieceEdges(oc, frame, piece).map((edge) => ({ edge, piece })));

/** Closes the edges to a wire. */
function joinEdges(oc: Oc, edges: readonly ProfileEdge[], reversed: boolean): TopoDS_Wire {
  if (edges.length === 0) throw new Error("Failed to build the wire, empty wire");
  const loop = edges.map(({ edge }) => edge);
  connectEdges(oc, loop, true);
  const wire = wireOf(oc, loop, true);
  if (reversed) wire.Reverse();
  return wire;
}
