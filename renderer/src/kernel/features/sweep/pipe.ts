import { anyPerpendicular } from "#foundation/basics/math/vec3.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { drainList, edgesOf, explore } from "#kernel/library/shapes.ts";
import { connectEdges, wireOf } from "#kernel/library/wires.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { outerWireOnly, requireSoundSolid } from "#kernel/operations/pieces/closed-solid.ts";
import { withFlatSides, type ProfileSolid } from "#kernel/operations/solids/flat-sides.ts";
import { reachOf } from "#kernel/operations/solids/piercing.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { forwardEdge } from "../path/forward-edge.ts";

import { scaleLaw, type Scaling } from "./scale-law.ts";
import type { Station } from "./stations.ts";
import { twistSpine } from "./twist-spine.ts";

export const CANNOT_FOLLOW = "Sweep failed: the profile cannot follow this path";

/** One run of the library's sweep. */
export interface Pipe {
  readonly profile: ResolvedProfile;
  readonly edges: readonly TopoDS_Edge[];
  readonly closed: boolean;
  /** The parameter of the profile's place on these edges. */
  readonly param: number;
  readonly stations: readonly Station[];
  readonly scaling: Scaling;
  /** Holds the profile as the stations say; else the library finds its own way. */
  readonly steered: boolean;
}

export function sweptSolid(
  context: KernelContext,
  { orientation, corner }: Pick<SweepFeature, "orientation" | "corner">,
  { profile, edges, closed, param, stations, scaling, steered }: Pipe,
): ProfileSolid {
  const { oc } = context;
  const { center, normal } = profile;
  // The library misreads a law along an edge that runs against its curve.
  const forward = edges.map((edge) => forwardEdge(oc, edge));
  connectEdges(oc, forward, closed);
  const spine = wireOf(oc, forward, closed);
  const maker = new oc.BRepOffsetAPI_MakePipeShell(spine);
  if (orientation === "parallel") {
    const x = new oc.gp_Dir(...anyPerpendicular(normal));
    maker.SetMode(new oc.gp_Ax2(new oc.gp_Pnt(...center), new oc.gp_Dir(...normal), x));
  } else if (steered) maker.SetMode(twistSpine(context, stations, reachOf(profile)), false, "BRepFill_NoContact");
  else maker.SetMode(false);
  // Left to itself the library flattens the leg after a corner.
  maker.SetTransitionMode(corner === "round" ? "BRepBuilderAPI_RoundCorner" : "BRepBuilderAPI_RightCorner");

  const wire = outerWireOnly(oc, profile.face);
  const place = vertexAtParam(oc, edgesOf(oc, spine), param);
  if (scaling.scale === 1) maker.Add(wire, place, false, false);
  else {
    const law = scaleLaw(oc, scaling, stations[0]?.share ?? 0, stations.at(-1)?.share ?? 1);
    maker.SetLaw(wire, law, place, false, false);
  }
  maker.Build();
  if (!maker.IsDone() || !maker.MakeSolid()) throw new FeatureError(CANNOT_FOLLOW);
  return withFlatSides(context, {
    shape: requireSoundSolid(context, maker.Shape(), "Sweep"),
    history: {
      generated: (edge) => drainList(maker.Generated(edge)),
      first: maker.FirstShape(),
      last: maker.LastShape(),
    },
  });
}

/** The library heeds only a vertex of the path itself; with an empty one it looks where the path meets the profile. */
function vertexAtParam(oc: Oc, edges: readonly TopoDS_Edge[], param: number): TopoDS_Vertex {
  const index = Math.round(param);
  const edge = Math.abs(param - index) < 1e-7 ? (edges[index] ?? edges.at(-1)) : undefined;
  const side = index < edges.length ? "TopAbs_FORWARD" : "TopAbs_REVERSED";
  const ends = edge ? [...explore(oc, edge, "TopAbs_VERTEX")] : [];
  const vertex = ends.find((end) => (end.Orientation() === side) === (edge?.Orientation() !== "TopAbs_REVERSED"));
  return vertex ? oc.TopoDS.Vertex(vertex) : new oc.TopoDS_Vertex();
}
