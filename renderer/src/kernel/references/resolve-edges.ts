import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import {
  creatingFeatureOf,
  edgeKeyReadings,
  stripDuplicateSuffix,
} from "#foundation/model/references/topology-keys.ts";
import { withArena } from "#kernel/library/arena.ts";
import { liesBeside, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { EdgeOptions, KernelContext, ResolvedEdges, Warn } from "#kernel/model/kernel-context.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { amongCopies, copiesOfFaces, isSameInCopy } from "./among-copies.ts";
import { edgePastSeams, isFlushSeam } from "./edge-past-seams.ts";
import { faceAhead } from "./face-ahead.ts";
import { facesInPieces, facesMeantBy, facesWithKey, hasMerged } from "./faces-by-key.ts";
import { acceptResolution, findReference, type ReferenceSearch } from "./find-reference.ts";
import { findTogether } from "./find-together.ts";
import { allLikest, neighboursOfEdge } from "./neighbours.ts";
import { afterParting, keyAfterParting } from "./parted-edge.ts";
import { presentName, type SurroundingsOf } from "./present-name.ts";
import { hasEdgeMoved, noiseOf, rebindEdgeByGeometry } from "./rebind-by-geometry.ts";
import { isStandIn } from "./stand-in-edge.ts";

type Services = Pick<KernelContext, "oc" | "topologyOf" | "diagonalOf" | "edgeKeysOf" | "noteMoved">;

/** Finds the edges that a step refers to on the body as it is now. */
export function resolveEdges(
  context: Services,
  body: BodyRecord,
  refs: readonly EdgeRef[],
  warn: Warn,
  { takesPieces = false }: EdgeOptions = {},
): ResolvedEdges {
  if (refs.some(({ bodyId }) => bodyId !== body.id)) {
    throw new FeatureError("All edges of one feature must belong to the same body");
  }
  const edges: EdgesOfBody = {
    body,
    topology: context.topologyOf(body.shape),
    keys: context.edgeKeysOf(body),
    diagonal: context.diagonalOf(body.shape),
  };
  const wanted = refs.map((ref) => searchFor(context, edges, ref));
  const { resolutions, pieces, further } = findTogether(
    wanted.map(({ search }) => search),
    refs,
  );
  const divided = wanted.map(({ search, recorded }, place) =>
    takesPieces && resolutions[place]?.ok === false && wasWhole(recorded) ? search.candidates : [],
  );
  const lost = refs
    .filter((_, place) => resolutions[place]?.ok === false && divided[place]?.length === 0)
    .map(({ key }) => key);
  const noted = new Set<number>();
  const indices = wanted.map((each, place) => {
    const { search } = each;
    const [piece] = divided[place] ?? [];
    // It stays as recorded, for when the edge is whole again.
    if (piece !== undefined) return piece;
    const index = acceptResolution(resolutions[place] ?? findReference(search), search, body, warn, lost);
    // One that stands for no piece of its own for now keeps its place for when there are more again.
    if (!noted.has(index)) noteIfMoved(context, edges, each, index, pieces[place]);
    noted.add(index);
    return index;
  });
  return { topology: edges.topology, indices, further: [...further, ...divided.flat()] };
}

/** Whether no other edge could be taken for it when it was picked. */
const wasWhole = ({ key, signature: { neighbours, copies } }: EdgeRef): boolean =>
  !neighbours && !copies && edgeKeyReadings(key).every((names) => names.every((name) => !/[#~]\d+$/u.test(name)));

interface EdgesOfBody {
  readonly body: BodyRecord;
  readonly topology: TopologyIndex;
  readonly keys: readonly string[];
  readonly diagonal: number;
}

interface WantedEdge {
  readonly asRecorded: EdgeRef;
  /** As it is to be looked for. */
  readonly recorded: EdgeRef;
  /** What bears its name, in whichever copy. */
  readonly alike: readonly number[];
  readonly search: ReferenceSearch;
  readonly surroundings: SurroundingsOf;
}

function searchFor({ oc }: Services, { body, topology, keys, diagonal }: EdgesOfBody, asRecorded: EdgeRef): WantedEdge {
  const { faces } = body;
  const recorded = afterParting(asRecorded, (key) => edgesBetween(key, topology, faces));
  const { key, signature } = recorded;
  const distanceTo = (shape: TopoDS_Shape | undefined): number =>
    shape ? withArena(() => pointToShapeDistance(oc, signature.midpoint, shape)) : Infinity;
  // The rim of a hole stays the same one when that gets a counterbore.
  const alike =
    [key, ...withOtherMouths(key)]
      .map((each) => edgesBetween(each, topology, faces))
      .find(({ length }) => length > 0) ?? [];
  const sidesOf = (index: number) => (topology.edgeFaces[index] ?? []).flatMap((face) => faces[face] ?? []);
  const copiesOf = (index: number) => copiesOfFaces(sidesOf(index));
  const candidates = amongCopies(signature.copies, alike, copiesOf);
  const pieces = edgesBetween(key, topology, faces, facesInPieces);
  const neighboursOf = (index: number) => neighboursOfEdge(topology, faces, index);
  const aheadOf = (index: number) => faceAhead(oc, topology, faces, index);
  const isMerged = (index: number) =>
    sidesOf(index).some((face) => edgeKeyReadings(key).some((names) => names.some((name) => hasMerged(face, name))));
  const search: ReferenceSearch = {
    kind: "edge",
    key,
    candidates,
    allPieces: () => amongCopies(signature.copies, pieces, copiesOf),
    copiesOf,
    keyOf: (index) => keys[index],
    byNeighbours() {
      if (!signature.neighbours) return undefined;
      const likest = allLikest(signature.neighbours, candidates, neighboursOf);
      if (likest.length === 1 || signature.ahead === undefined) return onlyOne(likest);
      return onlyOne(likest.filter((index) => aheadOf(index) === signature.ahead));
    },
    distanceOf: (index) => distanceTo(topology.edges[index]),
    distanceMoved() {
      const certain = certainFaces(key, faces).map((face) => distanceTo(topology.faces[face]));
      return certain.length > 0 ? Math.min(...certain) : 0;
    },
    isWhole(index) {
      const edge = topology.edges[index];
      if (isSameInCopy(recorded, neighboursOf(index))) return true;
      // It was the only edge along a face that there still is once, as at the mouths of notches in a rim.
      if (signature.pieces === 1 && certainFaces(key, faces).length > 0) return true;
      return !!edge && isBesideDivided(key) && withArena(() => liesBeside(oc, signature.midpoint, edge));
    },
    diagonal,
    rebind() {
      if (signature.copied) return undefined;
      const inPlace = rebindEdgeByGeometry(signature, topology.edgeGeoms, diagonal);
      const isOther =
        inPlace !== undefined &&
        isStandIn(
          sidesOf(inPlace),
          faces,
          key,
          (face) => distanceTo(topology.faces[face]) <= noiseOf(diagonal).position,
        );
      const likest = isOther ? undefined : inPlace;
      if (alike.length > 0 || (likest !== undefined && !isFlushSeam(topology, faces, likest))) return likest;
      return edgePastSeams(topology, faces, key) ?? likest;
    },
  };
  return { asRecorded, recorded, alike, search, surroundings: { neighboursOf, copiesOf, aheadOf, isMerged } };
}

/** Tells the document what the reference would record now, if that is anything else. */
function noteIfMoved(
  { noteMoved }: Services,
  { body, topology, keys, diagonal }: EdgesOfBody,
  { asRecorded, recorded, alike, surroundings }: WantedEdge,
  index: number,
  pieces: number | undefined,
): void {
  const { key, signature } = recorded;
  const edge = topology.edgeGeoms[index];
  if (!edge) return;
  const named = presentName(recorded, alike, index, keys[index] ?? key, surroundings);
  const sides = (topology.edgeFaces[index] ?? []).flatMap((face) => body.faces[face] ?? []);
  const own = keyAfterParting(sides);
  const parted = own === named.key ? undefined : own;
  const isAsRecorded =
    !named.isNew &&
    recorded === asRecorded &&
    parted === signature.parted &&
    pieces === signature.pieces &&
    !hasEdgeMoved(edge, signature, diagonal);
  if (isAsRecorded) return;
  const { curve, midpoint, length, direction } = edge;
  const present = {
    curve,
    midpoint,
    length,
    direction,
    ...named.surroundings,
    ...(pieces && { pieces }),
    ...(parted !== undefined && { parted }),
  };
  noteMoved({ recorded: asRecorded, now: { ...recorded, key: named.key, signature: present } });
}

const onlyOne = ([index, another]: readonly number[]): number | undefined =>
  another === undefined ? index : undefined;

/**
 * Counters change places when sizes change, so only a face without one is surely the face that the edge was recorded
 * beside: where that has moved, the edge has moved too.
 */
const certainFaces = (edgeKey: string, faces: readonly FaceName[]): readonly number[] =>
  edgeKeyReadings(edgeKey)
    .flat()
    .filter((key) => stripDuplicateSuffix(key) === key)
    .flatMap((key) => facesWithKey(faces, key));

/**
 * Whether one of the edge's faces was divided. A step that is repeated makes all its faces several times, so a counter on
 * one of them alone comes from that.
 */
const isBesideDivided = (edgeKey: string): boolean =>
  edgeKeyReadings(edgeKey).some(
    ([first, second]) =>
      creatingFeatureOf(first) === creatingFeatureOf(second) &&
      (stripDuplicateSuffix(first) === first) !== (stripDuplicateSuffix(second) === second),
  );

/** The edges between the two faces that the key names; one with a single face has it on both sides. */
function edgesBetween(
  key: string,
  { faceEdges, edgeFaces }: Pick<TopologyIndex, "faceEdges" | "edgeFaces">,
  faces: readonly FaceName[],
  facesOf = facesMeantBy,
): readonly number[] {
  for (const [first, second] of edgeKeyReadings(key)) {
    const beyond = new Set(facesOf(faces, second));
    const found = new Set<number>();
    for (const face of facesOf(faces, first)) {
      for (const edge of faceEdges[face] ?? []) {
        const others = (edgeFaces[edge] ?? []).filter((other) => other !== face);
        if ((others.length > 0 ? others : [face]).some((other) => beyond.has(other))) found.add(edge);
      }
    }
    if (found.size > 0) return [...found].toSorted((a, b) => a - b);
  }
  return [];
}

/** What a hole can begin with, as the keys of its faces call it. */
const MOUTHS = ["wall", "cbore", "csink"];

/** The key of the edge if its hole began otherwise. */
const withOtherMouths = (key: string): readonly string[] =>
  MOUTHS.map((mouth) => key.replace(/:(?:wall|cbore|csink):(?=\d+(?:#\d+)?(?:\||$))/u, `:${mouth}:`)).filter(
    (other) => other !== key,
  );
