import { vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { widestGap } from "#kernel/library/geometry/widest-gap.ts";
import { copyOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { failForRoom } from "../hollow-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";
import { wallKey } from "../wall-key.ts";

import { cornerWall } from "./corner-wall.ts";
import { faceWall } from "./face-wall.ts";
import { innerEdgesOf, type ThicknessOf } from "./inner-edges.ts";

/** In millimetres. Walls that would only touch along a line overlap by so much, as no solid may touch itself. */
const OVERLAP = 1e-3;
const SAME_PLACE = 1e-6;
/** In radians. */
const SQUARE = 1e-3;
/** For each face of the solid. With more, every further cut takes longer, and nothing sound comes of it. */
const MOST_PIECES = 4;
/** With more, it takes a minute to cut them, and nothing sound comes of it either. */
const MOST_FREE_FORM_WALLS = 12;
/** Such walls hardly ever touch along a mere line. Cutting more of them again would take as long and fail as well. */
const MOST_CUT_AGAIN = 3;

const countFreeForm = ({ solid, openFaces }: Hollowing): number =>
  solid.faces.filter(({ surface }, face) => surface === "other" && !openFaces.has(face)).length;

/**
 * Builds the wall of each face on its own and takes what is left of the solid out of it. Slower than the library, which
 * moves all faces at once, but it doesn't mind walls that run into each other. Null where one of them can't be built.
 * The corners between flat and round walls follow the bend only when asked: as stored models have them, they don't.
 */
export function shellByFace(job: ShellJob, followsBends = false): BodyRecord | null {
  const { context, request, options } = job;
  const freeForm = countFreeForm(request);
  if (freeForm > MOST_FREE_FORM_WALLS) return null;
  for (const overlap of freeForm > MOST_CUT_AGAIN ? [0] : [0, OVERLAP]) {
    context.clock.requireTime();
    const thicknessOf = (face: number) =>
      request.openFaces.has(face) ? 0 : (request.thicknesses.get(face) ?? options.thickness) + overlap;
    const walls = unlessLibraryFails(context, () =>
      wallsOf(context, request, options.featureId, thicknessOf, followsBends),
    );
    if (!walls) return null;
    const shell = unlessLibraryFails(context, () => withoutRoom(job, walls, !followsBends));
    if (shell && context.isSolidValid(shell.shape)) return shell;
  }
  return null;
}

function wallsOf(
  context: KernelContext,
  { solid, openFaces }: Hollowing,
  featureId: string,
  thicknessOf: ThicknessOf,
  followsBends: boolean,
): readonly NamedShape[] | null {
  const innerEdges = innerEdgesOf(context, { solid, openFaces }, thicknessOf, followsBends);
  const reached = new Map<number, number>();
  const walls: NamedShape[] = [];
  const topology = context.topologyOf(solid.shape);
  const { edgeFaces, edgeGeoms, faceEdges } = topology;
  const goesOn = (edge: number): boolean => {
    const [first = -1, second = first] = edgeFaces[edge] ?? [];
    return thicknessOf(first) === thicknessOf(second) && convexityOfEdge(context, solid, edge) === "smooth";
  };
  for (const [index, { key }] of solid.faces.entries()) {
    if (openFaces.has(index)) continue;
    const hidesSides = (faceEdges[index] ?? []).every(goesOn);
    const wall = faceWall(context, solid, index, thicknessOf(index), innerEdges, hidesSides);
    // The library would try for seconds to cut out a torn one.
    if (!wall || widestGap(context.oc, wall.shape) > thicknessOf(index)) return null;
    for (const edge of wall.reaches) reached.set(edge, (reached.get(edge) ?? 0) + 1);
    walls.push(keyNewShapeBy(context, wall.shape, () => wallKey(featureId, key)));
  }
  /** Where it runs along an opening. */
  const onlyWallBeside = (edge: number): number | undefined => {
    const [wall, another] = (edgeFaces[edge] ?? []).filter((face) => !openFaces.has(face));
    return another === undefined ? wall : undefined;
  };
  /** Whether one wall leads on to the other along the rim of an opening, as round a corner: there is no gap between. */
  const leadsOn = (edge: number, other: number): boolean => {
    const [own, next] = [onlyWallBeside(edge), onlyWallBeside(other)];
    if (own === undefined || next === undefined) return false;
    const between = (faceEdges[own] ?? []).filter((border) => faceBeyond(topology, border, own) === next);
    return between.some((border) => convexityOfEdge(context, solid, border) === "smooth");
  };
  const runsAlong = (edge: number, axis: Vec3): boolean => {
    const direction = edgeGeoms[edge]?.direction;
    return !!direction && Math.abs(vecDot(direction, axis)) > 1 - SAME_PLACE;
  };
  const ends = [...innerEdges.keys()].flatMap((edge) =>
    endsOfEdges(context.oc, topology, [edge]).map((place) => ({ edge, place })),
  );
  for (const [edge, inner] of innerEdges) {
    // Behind a square edge one of the two fills the gap.
    const needed = Math.abs(inner.angle - Math.PI / 2) < SQUARE ? 1 : 2;
    if ((reached.get(edge) ?? 0) >= needed) continue;
    // Where several of them meet, there is a gap behind their corner as well.
    const own = edgeFaces[edge] ?? [];
    const beyond = (end: Vec3, axis?: Vec3): number => {
      const others = ends.filter(
        (other) =>
          other.edge !== edge &&
          vecDistance(other.place, end) < SAME_PLACE &&
          !leadsOn(edge, other.edge) &&
          (axis === undefined || runsAlong(other.edge, axis)),
      );
      const faces = others.flatMap((other) => edgeFaces[other.edge] ?? []).filter((face) => !own.includes(face));
      return Math.max(0, ...faces.map(thicknessOf));
    };
    const wall = cornerWall(context, solid.shape, edge, inner, thicknessOf, beyond);
    if (!wall) return null;
    walls.push(keyNewShapeBy(context, wall, () => `${featureId}:new`));
  }
  return walls;
}

/** Whether parts of the solid touch each other along an edge. */
const meetsInLine = ({ edgeFaces }: TopologyIndex): boolean => edgeFaces.some(({ length }) => length > 3);

function withoutRoom(
  { context, state, body, request, options }: ShellJob,
  walls: readonly NamedShape[],
  /** The library may spoil a round wall when it merges its pieces. */
  merges: boolean,
): BodyRecord {
  const { oc, clock, topologyOf } = context;
  const combined = namedBoolean(context, state.featureOrder, options.featureId);
  const cut = (target: NamedShape, tool: NamedShape, simplify: boolean): NamedShape =>
    combined("cut", target, tool, { simplify, mayChangeSources: true });
  const solid = { ...request.solid, shape: copyOf(oc, request.solid.shape) };
  const isFreeForm = countFreeForm(request) > MOST_CUT_AGAIN;
  // All at once take several times as long, and now and then a wall gets lost.
  let room = solid;
  for (const wall of walls) {
    clock.requireTime();
    room = cut(room, wall, merges && room.faces.length > 2 * solid.faces.length);
    if (room.faces.length > MOST_PIECES * solid.faces.length) throw new Error("The walls cut each other to pieces");
    if (room.faces.length === 0) return failForRoom(options.thickness);
    // Between free-form walls no further cut mends that, and a single one may take a minute.
    if (isFreeForm && meetsInLine(topologyOf(room.shape))) throw new Error("The walls tear the room");
  }
  return { ...body, ...cut(solid, room, merges) };
}
