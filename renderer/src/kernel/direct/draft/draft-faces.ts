import { vecAdd, vecDot, vecNormalize, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { isFlatFace } from "#kernel/library/geometry/face-geometry.ts";
import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { chainHistories } from "#kernel/operations/chain-histories.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { SMALLEST_TILT, tiltFaces, type FaceTilt, type TiltFailure } from "../tilt-faces.ts";

import { withExactCorners } from "./exact-corners.ts";

export interface DraftItem extends Omit<FaceTilt, "face"> {
  /** The face's position in the shape. */
  readonly index: number;
}

/** What the user reads when it fails. */
export interface DraftMessages {
  /** A face can't be tilted. */
  readonly add: string;
  /** The tilted faces don't meet. */
  readonly build: string;
  /** Nothing is left. */
  readonly empty: string;
  /** Comes before the words of any other error. */
  readonly prefix: string;
}

/** Tilts faces of a piece; every face keeps its name. */
export function draftFaces(
  context: KernelContext,
  piece: NamedShape,
  items: readonly DraftItem[],
  messages: DraftMessages,
): NamedShape {
  const { topologyOf, describeShape, withKeys } = context;
  const sources = topologyOf(piece.shape).faces;
  const tilts = items.flatMap(({ index, ...tilt }) => {
    const face = sources[index];
    return face ? [{ ...tilt, face }] : [];
  });
  const drafted = reworded(context, messages.prefix, () => tiltExactly(context, piece, tilts));
  if (drafted === "refused") throw new FeatureError(messages.add);
  if (drafted === "apart") throw new FeatureError(messages.build);
  const { shape, history } = withExactCorners(context.oc, drafted);
  if (!(quickVolumeOf(context.oc, shape) > 0)) throw new FeatureError(messages.empty);

  // A draft changes where faces lie, never how many there are.
  const topology = topologyOf(shape);
  const names: FaceName[] = [];
  for (const [index, source] of sources.entries()) {
    const name = piece.faces[index];
    for (const successor of history.modified(source)) if (name) names[topology.faceIndexOf(successor)] = name;
  }
  history.free();
  return { shape, faces: withKeys(describeShape(shape), names) };
}

/** How far, in radians, a face goes too far on its way to an angle that the library would ignore. */
const DETOUR = 0.01;

/** How much of the way a circle goes first that would shrink to next to nothing. */
const MOST_OF_THE_WAY = 0.94;

/** The library turns a circle round, and so tears the body, when it shrinks to less than a twentieth at once. */
function tiltExactly(
  context: Pick<KernelContext, "oc" | "isSolidValid">,
  { shape }: NamedShape,
  tilts: readonly FaceTilt[],
): OperationResult | TiltFailure {
  const { oc, isSolidValid } = context;
  const direct = tiltAtOnce(oc, shape, tilts);
  if (typeof direct === "string" || tilts.every(({ face }) => isFlatFace(oc, face)) || isSolidValid(direct.shape)) {
    return direct;
  }
  const nearly = tilts.map((tilt) => ({ ...tilt, angle: Math.atan(MOST_OF_THE_WAY * Math.tan(tilt.angle)) }));
  const first = tiltFaces(oc, shape, nearly);
  if (typeof first === "string") return direct;
  const rest = tilts.flatMap(({ face, ...tilt }) =>
    first.history.modified(face).map((successor) => Object.assign({ face: oc.TopoDS.Face(successor) }, tilt)),
  );
  const second = tiltFaces(oc, first.shape, rest);
  if (typeof second === "string") return direct;
  return { ...second, history: chainHistories(first.history, second.history) };
}

/** Planar faces reach the smallest angles in two steps; round ones stay as they are, which is as good. */
function tiltAtOnce(oc: Oc, shape: TopoDS_Shape, tilts: readonly FaceTilt[]): OperationResult | TiltFailure {
  const isSmall = ({ face, angle }: FaceTilt) => Math.abs(angle) <= SMALLEST_TILT && isFlatFace(oc, face);
  const small = tilts.filter(isSmall);
  if (small.length === 0) return tiltFaces(oc, shape, tilts);

  const away = tilts.map((tilt) => (small.includes(tilt) ? { ...tilt, angle: tilt.angle + DETOUR } : tilt));
  const first = tiltFaces(oc, shape, away);
  if (typeof first === "string") return first;
  const back = small.flatMap(({ face, pull, neutralPoint }) =>
    first.history.modified(face).map((tilted) => {
      const successor = oc.TopoDS.Face(tilted);
      const { point, normal } = faceMidNormal(oc, successor);
      // From now on the pull lies in the face, since the library measures angles from it.
      const along = vecNormalize(vecSub(pull, vecScale(normal, vecDot(pull, normal))));
      const toPlane = vecDot(vecSub(neutralPoint, point), pull) / vecDot(along, pull);
      return { face: successor, pull: along, neutralPoint: vecAdd(point, vecScale(along, toPlane)), angle: -DETOUR };
    }),
  );
  const second = tiltFaces(oc, first.shape, back);
  return typeof second === "string" ? second : { ...second, history: chainHistories(first.history, second.history) };
}
