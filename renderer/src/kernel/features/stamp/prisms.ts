import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import { connectedFaces } from "#kernel/topology/connected-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { frameAlong, type FlatFrame } from "./flat-frame.ts";

/** A solid with two flat ends and straight walls between them; faces go by their numbers in the shape. */
export interface Prism {
  /** A circle around it, seen along the walls. */
  readonly center: Vec2;
  readonly radius: number;
  readonly bottom: PrismEnd;
  readonly top: PrismEnd;
  readonly walls: readonly number[];
}

export interface PrismEnd {
  readonly face: number;
  readonly height: number;
}

export interface Prisms {
  /** Along the walls of all of them. */
  readonly frame: FlatFrame;
  readonly list: readonly Prism[];
}

const PARALLEL = 1 - 1e-12;
const SQUARE = 1e-9;

/**
 * The solids of a shape as prisms along one axis, if all are such prisms and none has a hole. A box can be seen in three
 * ways.
 */
export function* prismsOf({ faces }: NamedShape, topology: TopologyIndex): Generator<Prisms> {
  const solids = connectedFaces(faces.keys(), topology);
  const axes: Vec3[] = [];
  for (const face of solids[0] ?? []) {
    const axis = faces[face]?.normal;
    if (!axis || axes.some((tried) => Math.abs(vecDot(tried, axis)) > PARALLEL)) continue;
    axes.push(axis);
    const frame = frameAlong(axis);
    const list = solids.map((solid) => prismOf(solid, faces, topology, frame));
    if (list.every((prism) => prism !== undefined)) yield { frame, list };
  }
}

function prismOf(
  solid: readonly number[],
  faces: NamedShape["faces"],
  topology: TopologyIndex,
  { axis, flat }: FlatFrame,
): Prism | undefined {
  const ends: PrismEnd[] = [];
  const walls: number[] = [];
  for (const face of solid) {
    const id = faces[face]?.id;
    if (id?.type !== "plane" && id?.type !== "cylinder") return undefined;
    const slope = vecDot(id.type === "plane" ? id.normal : id.axis, axis);
    if (id.type === "plane" && Math.abs(slope) > PARALLEL) ends.push({ face, height: id.offset * Math.sign(slope) });
    else if (id.type === "plane" ? Math.abs(slope) < SQUARE : Math.abs(slope) > PARALLEL) walls.push(face);
    else return undefined;
  }
  const [bottom, top, third] = ends.toSorted((a, b) => a.height - b.height);
  if (!bottom || !top || third || connectedFaces(walls, topology).length !== 1) return undefined;

  const center = flat(faces[bottom.face]?.centroid ?? axis);
  const corners = (topology.faceEdges[bottom.face] ?? []).flatMap((edge) => {
    const { midpoint, direction, length } = topology.edgeGeoms[edge] ?? {};
    return midpoint && direction && length
      ? [-0.5, 0.5].map((part) => flat(vecAdd(midpoint, vecScale(direction, part * length))))
      : [];
  });
  const reaches = walls.map((face) => {
    const id = faces[face]?.id;
    return id?.type === "cylinder" ? dist2(center, flat(id.point)) + id.radius : 0;
  });
  const radius = Math.max(...reaches, ...corners.map((corner) => dist2(center, corner)));
  return { center, radius, bottom, top, walls };
}
