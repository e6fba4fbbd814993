import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { isValidShape } from "#kernel/library/valid-shape.ts";
import { isClosed } from "#kernel/measures/solid-validity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import type { StepExportBody } from "../exports.ts";

import { readStepShape } from "./read-step-shape.ts";

/** As a share of a face's area; in sound files it changes by a thousandth at most. */
const SAME_AREA = 0.01;
/** As a share of the whole body's area, for crumbs beside it. */
const NO_AREA = 1e-6;

/**
 * Those of the bodies that don't come back from the file as sound solids with the same faces in the same places. Their
 * volumes wouldn't tell: those between splines take minutes, and a lost corner is next to nothing of a large body.
 */
export function lostBodies(
  context: KernelContext,
  bodies: readonly StepExportBody[],
  file: Uint8Array,
  mustBeSound: (body: StepExportBody) => boolean = () => true,
): readonly StepExportBody[] {
  if (bodies.length === 0) return [];
  const { oc, describeShape } = context;
  const unclaimed = new Map(solidsOf(oc, readStepShape(oc, file)).map((read) => [read, describeShape(read)]));
  return bodies.filter((body) => {
    const solids = solidsOf(oc, body.shape).map((solid) => knownFaces(context, solid));
    const negligible = NO_AREA * solids.flat().reduce((sum, { geometry }) => sum + geometry.area, 0);
    const comesBack = (faces: readonly KnownFace[]): boolean => {
      const twin = [...unclaimed].find(
        ([read, others]) => areSameFaces(faces, others, negligible) && (!mustBeSound(body) || isSound(context, read)),
      );
      return twin !== undefined && unclaimed.delete(twin[0]);
    };
    return !solids.every(comesBack);
  });
}

interface KnownFace {
  readonly geometry: FaceGeometry;
  /** What its area may be off by, as its borders lie only somewhere within their tolerances. */
  readonly slack: number;
}

function knownFaces({ oc, describeShape, topologyOf }: KernelContext, solid: TopoDS_Shape): readonly KnownFace[] {
  const { edges, edgeGeoms, faceEdges } = topologyOf(solid);
  const slackOf = (edge: TopoDS_Edge, index: number): number =>
    // oxlint-disable-next-line typescript/no-unsafe-class-instance-assignment -- to TypeScript, edges and faces look the same
    oc.BRep_Tool.Tolerance(edge) * (edgeGeoms[index]?.length ?? 0);
  const slacks = edges.map(slackOf);
  return describeShape(solid).map((geometry, index) => ({
    geometry,
    slack: (faceEdges[index] ?? []).reduce((sum, edge) => sum + (slacks[edge] ?? 0), 0),
  }));
}

/** Files give the outer walls of a body first, and those of its cavities after them, whatever order they have in it. */
const areSameFaces = (faces: readonly KnownFace[], others: readonly FaceGeometry[], negligible: number): boolean =>
  faces.length === others.length &&
  faces.every((face, index) => {
    const isTwin = (other: FaceGeometry | undefined) => other !== undefined && isSameFace(face, other, negligible);
    return isTwin(others[index]) || others.some(isTwin);
  });

function isSameFace({ geometry, slack }: KnownFace, other: FaceGeometry, negligible: number): boolean {
  const { area, centroid } = geometry;
  const allowed = Math.max(SAME_AREA * area, negligible, slack);
  return Math.abs(other.area - area) <= allowed && vecDistance(other.centroid, centroid) ** 2 <= allowed;
}

const isSound = ({ oc, topologyOf }: KernelContext, solid: TopoDS_Shape): boolean =>
  isValidShape(oc, solid) && isClosed(oc, topologyOf(solid));
