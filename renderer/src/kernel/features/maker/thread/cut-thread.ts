import { directionAt } from "#foundation/basics/math/direction.ts";
import { vecAdd, vecCross, vecScale } from "#foundation/basics/math/vec3.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { isFlatFace } from "#kernel/library/geometry/face-geometry.ts";
import type { TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { joinAcross } from "#kernel/operations/join-across.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { beyondShoulders } from "./beyond-shoulders.ts";
import { threadGeometry, type ThreadRequest } from "./thread-geometry.ts";
import { threadedTube } from "./threaded-tube.ts";

/** In radians: a cut that fails where the tube's seam lies succeeds with the seam elsewhere. */
const SEAM_ANGLES = [0, 0.7, 2.3];
/** Of a pitch: with each attempt the grooves also cross the seam at other heights. */
const LIFT = 0.013;
/** In millimetres. A shorter edge, left where a groove just grazes a corner of the body, makes a gap in the mesh. */
const SLIVER = 5e-4;

/** Brings the cylinder to the crest, chamfers it and cuts the grooves. False when that gave no sound solid. */
export function cutThread(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  body: BodyRecord,
  request: ThreadRequest,
): boolean {
  const { oc } = context;
  const { sleeve, chamfers, tube } = threadGeometry(request);
  const { turned } = frameSolids(oc, request.frame);
  const shoulders = beyondShoulders(oc, body.shape, request.frame, request.span, tube);
  const keyed = (shape: TopoDS_Shape): NamedShape =>
    keyNewShapeBy(context, shape, (face) => `${featureId}:${threadFaceRole(face, tube.crest)}`);
  if (sleeve) context.combine(body, keyed(turned(sleeve)), "join", featureId, featureOrder);
  for (const chamfer of chamfers) context.combine(body, keyed(turned(chamfer)), "cut", featureId, featureOrder);

  const sliversOf = (shape: TopoDS_Shape): number =>
    context.topologyOf(shape).edgeGeoms.filter(({ length }) => length > 0 && length < SLIVER).length;
  let cut: NamedShape | undefined;
  for (const [attempt, angle] of SEAM_ANGLES.entries()) {
    try {
      const lifted = { ...tube, from: tube.from + attempt * LIFT * tube.pitch };
      const whole = threadedTube(oc, turnedFrame(request.frame, angle), lifted);
      const tool = keyed(
        shoulders.length > 0 ? booleanWithHistory(oc, "cut", whole, shoulders, { simplify: false }).shape : whole,
      );
      const divided = booleanWithHistory(oc, "cut", body.shape, tool.shape, { simplify: false });
      const { shape, history } = request.keepsFlatFaces
        ? joinAcross(context, divided, newSeams(context, body.shape, divided))
        : divided;
      const sources = [body, { ...tool, reversed: true }];
      const faces = context.nameResult(shape, history, sources, featureOrder, () => `${featureId}:thread`);
      history.free();
      // A cut that went wrong may leave a valid body without any teeth.
      const hasTeeth = faces.some(({ key, surface }) => surface === "other" && key.startsWith(`${featureId}:thread`));
      if (!hasTeeth || !context.isSolidValid(shape) || context.volumeOf(shape) >= context.volumeOf(body.shape))
        continue;
      if (!cut || sliversOf(shape) < sliversOf(cut.shape)) cut = { shape, faces };
      if (sliversOf(shape) <= sliversOf(body.shape)) break;
    } catch (error) {
      if (context.isFailure(error)) throw error;
    }
  }
  if (!cut) return false;
  if (context.meshDerivedShapes.has(body.shape)) context.meshDerivedShapes.add(cut.shape);
  Object.assign(body, cut);
  return true;
}

/** Where the tube ends in the plane of a face of the body, as in the plate under a stud, it divides that face. */
function newSeams(
  context: KernelContext,
  body: TopoDS_Shape,
  { shape, history }: OperationResult,
): ReadonlySet<number> {
  const { edgeIndexOf } = context.topologyOf(shape);
  const known = edgesWithinPlanes(context, body).flatMap((edge) => history.modified(edge).concat(edge));
  const old = new Set(known.map(edgeIndexOf));
  return new Set(
    edgesWithinPlanes(context, shape)
      .map(edgeIndexOf)
      .filter((edge) => !old.has(edge)),
  );
}

/** The edges that only divide a plane. */
function edgesWithinPlanes(
  { oc, topologyOf, describeFace }: KernelContext,
  shape: TopoDS_Shape,
): readonly TopoDS_Edge[] {
  const { faces, edges, edgeFaces } = topologyOf(shape);
  const planes = faces.map((face) => (isFlatFace(oc, face) ? describeFace(face).id : null));
  return edges.filter((_, index) => {
    const [first, second] = (edgeFaces[index] ?? []).map((face) => planes[face]);
    return first && second && sameFaceIdentity(first, second);
  });
}

function threadFaceRole({ id, surface }: FaceGeometry, crestRadius: number): string {
  if (id.type === "cylinder" && Math.abs(id.radius - crestRadius) < 1e-3) return "crest";
  if (surface === "cone") return "chamfer";
  return surface === "plane" ? "end" : "thread";
}

function turnedFrame(frame: MakerFrame, angle: number): MakerFrame {
  const [cos, sin] = directionAt(angle);
  const u = vecAdd(vecScale(frame.u, cos), vecScale(frame.v, sin));
  return { ...frame, u, v: vecCross(frame.n, u) };
}
