import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Datum } from "../evaluation/datum.ts";
import type { ResultFace } from "../evaluation/result-body.ts";

import type { FaceRef } from "./face-and-edge-refs.ts";
import { drawingFrame } from "./face-frame.ts";
import { principalPlaneFrame, type PlaneFrame } from "./plane-frame.ts";
import type { PlaneRef } from "./plane-refs.ts";

/** What planes are looked up in: the latest evaluation, or as much of it as the caller has. */
export interface EvaluatedPlanes {
  readonly bodies: readonly {
    readonly id: string;
    readonly faces: readonly Pick<ResultFace, "key" | "aliases" | "normal" | "centroid">[];
  }[];
  readonly datums?: readonly Datum[];
}

export interface PointAndNormal {
  readonly point: Vec3;
  readonly normal: Vec3;
}

/** The plane as it is now, or as it was when it was referred to; none for a curved face. */
export function planeFrameOf(ref: PlaneRef, evaluation?: EvaluatedPlanes): PlaneFrame | undefined {
  if (ref.kind === "plane") return principalPlaneFrame(ref.plane, ref.offset);
  if (ref.kind === "construction") return planeDatum(ref.featureId, evaluation)?.frame ?? ref.frame;
  const plane = facePlane(ref.face, evaluation);
  return plane && drawingFrame(ref.face.signature, plane.normal, plane.point);
}

/** As `planeFrameOf`, with the middle of the face or of the drawn construction plane in place of the frame's origin. */
export function planePointNormal(ref: PlaneRef, evaluation?: EvaluatedPlanes): PointAndNormal | undefined {
  if (ref.kind === "face") return facePlane(ref.face, evaluation);
  const datum = ref.kind === "construction" ? planeDatum(ref.featureId, evaluation) : undefined;
  if (datum) return { point: datum.center, normal: datum.frame.normal };
  const { origin, normal } = ref.kind === "plane" ? principalPlaneFrame(ref.plane, ref.offset) : ref.frame;
  return { point: origin, normal };
}

const planeDatum = (featureId: string, evaluation: EvaluatedPlanes | undefined): Datum | undefined =>
  evaluation?.datums?.find((datum) => datum.featureId === featureId && datum.kind === "plane");

function facePlane({ bodyId, key, signature }: FaceRef, evaluation?: EvaluatedPlanes): PointAndNormal | undefined {
  const body = evaluation?.bodies.find(({ id }) => id === bodyId);
  const face = body?.faces.find((candidate) => candidate.key === key || candidate.aliases.includes(key));
  const normal = face?.normal ?? signature.normal;
  return normal ? { point: face?.centroid ?? signature.centroid, normal } : undefined;
}
