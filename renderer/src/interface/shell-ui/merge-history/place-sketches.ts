import {
  vecCross,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { roundStepValue, rotationAnglesOf } from "#foundation/geometry/rotation-angles.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import {
  frameFromNormal,
  planePoint,
  principalPlaneFrame,
  type PlaneFrame,
} from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";

const FRAME_TOLERANCE = 1e-6;

type AllocateId = (kind: string) => string;

/**
 * Gives sketches planes that depend on no other step, and keeps them where they were evaluated. Answers the steps that
 * take the place of the sketch; sketches in one plane share its step.
 */
export function sketchPlacer(allocateId: AllocateId) {
  const planes = new Map<string, PlaneRef>();
  return (sketch: SketchFeature, frame: PlaneFrame): readonly FeatureRecord[] => {
    if (isWorldPlane(sketch.plane, frame)) return [sketch];
    const key = frameKey(frame);
    const known = planes.get(key);
    if (known) return [{ ...sketch, plane: known }];
    const definition = planeThrough(frame);
    if (!definition) return movedSketch(sketch, frame, allocateId);
    const featureId = allocateId("constructionPlane");
    const name = `Plane of ${sketch.name}`;
    const plane: PlaneRef = { kind: "construction", featureId, frame };
    planes.set(key, plane);
    return [
      { id: featureId, name, suppressed: false, kind: "constructionPlane", ...definition },
      { ...sketch, plane },
    ];
  };
}

const isSamePoint = (a: Vec3, b: Vec3): boolean => vecDistance(a, b) <= FRAME_TOLERANCE;

/** The normal of a frame whose axes are the world's need not be exact, so only its side counts. */
const isSameFrame = (a: PlaneFrame, b: PlaneFrame): boolean =>
  isSamePoint(a.origin, b.origin) && isSamePoint(a.u, b.u) && isSamePoint(a.v, b.v) && vecDot(a.normal, b.normal) > 0;

const isWorldPlane = (ref: PlaneRef, frame: PlaneFrame): boolean =>
  ref.kind === "plane" && isSameFrame(frame, principalPlaneFrame(ref.plane, ref.offset));

const frameKey = ({ origin, u, v, normal }: PlaneFrame): string =>
  [...origin, ...u, ...v, ...normal].map((value) => Math.round(value / FRAME_TOLERANCE)).join();

/** Construction planes choose their axes themselves: null when they would be others than the frame's. */
function planeThrough(frame: PlaneFrame): object | null {
  const { origin, normal } = frame;
  const [b, c] = [planePoint(frame, 10, 0), planePoint(frame, 0, 10)];
  // As the kernel computes it, since a last digit can decide about the axes.
  const upwards = vecNormalize(vecCross(vecSub(b, origin), vecSub(c, origin)));
  const flip = vecDot(upwards, normal) < 0;
  if (!isSameFrame(frame, frameFromNormal(flip ? vecScale(upwards, -1) : upwards, origin))) return null;
  const points = [origin, b, c].map((point) => ({ kind: "point", point }));
  return { definition: { kind: "threePoints", points }, ...(flip && { flip }) };
}

/** For a sketch that a later step shifted or turned within its plane: a sketch at the world's origin, moved likewise. */
function movedSketch(sketch: SketchFeature, frame: PlaneFrame, allocateId: AllocateId): readonly FeatureRecord[] {
  const { origin, u, v, normal } = frame;
  const upwards = vecCross(u, v);
  // A motion keeps the hand of the axes, and XZ is the world's left-handed plane.
  const isRightHanded = vecDot(upwards, normal) > 0;
  const [plane, y, z] = isRightHanded ? (["XY", v, upwards] as const) : (["XZ", vecScale(upwards, -1), v] as const);
  const { rx, ry, rz } = rotationAnglesOf([...u, 0, ...y, 0, ...z, 0]);
  const move = (kind: string, fields: object): FeatureRecord => ({
    id: allocateId(kind),
    name: `Place of ${sketch.name}`,
    suppressed: false,
    kind,
    bodyIds: [],
    sketchIds: [sketch.id],
    ...fields,
    copy: false,
  });
  const turns = (
    [
      ["X", rx],
      ["Y", ry],
      ["Z", rz],
    ] as const
  )
    .map(([axis, angle]) => ({ axis: { kind: "world", axis }, angle: roundStepValue(angle) }))
    .filter(({ angle }) => angle !== 0);
  return [
    { ...sketch, plane: { kind: "plane", plane, offset: 0 } },
    ...turns.map((turn) => move("rotateAxis", turn)),
    ...(isSamePoint(origin, [0, 0, 0]) ? [] : [move("translate", { from: [0, 0, 0], to: origin })]),
  ];
}
