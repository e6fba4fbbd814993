import { isIdentityPose, isRigidPose } from "#foundation/geometry/rigid-pose.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";

/** Where a node stands: in metres with Y up, and turned by a quaternion x, y, z, w. */
interface NodeKey {
  readonly translation: readonly number[];
  readonly rotation: readonly number[];
}

export interface ExportAnimation {
  readonly name: string;
  /** In seconds. */
  readonly times: Float32Array;
  /** A key for each time, of whatever changes. */
  readonly channels: readonly {
    readonly bodyId: string;
    readonly translation: Float32Array | undefined;
    readonly rotation: Float32Array | undefined;
  }[];
  /** The first key of each body that is moved. */
  readonly rest: ReadonlyMap<string, NodeKey>;
}

const IN_PLACE: NodeKey = { translation: [0, 0, 0], rotation: [0, 0, 0, 1] };

export function sampleExportAnimation(
  name: string,
  { fps, seconds }: { readonly fps: number; readonly seconds: number },
  placementsAt: (time: number) => BodyTransforms,
): ExportAnimation {
  if (!(fps > 0 && seconds > 0)) throw new Error("An animation needs fps > 0 and seconds > 0");
  const frames = Math.max(1, Math.round(seconds * fps));
  const times = Array.from({ length: frames + 1 }, (_, frame) => (frame === frames ? seconds : frame / fps));

  const tracks = new Map<string, NodeKey[]>();
  for (const [frame, time] of times.entries()) {
    const placements = placementsAt(time);
    for (const [bodyId, matrix] of placements) {
      if (!isRigidPose(matrix)) {
        throw new Error(
          `${bodyId} is scaled or mirrored at ${time.toFixed(3)} s: a glTF node animation carries rigid motion only`,
        );
      }
      if (!tracks.has(bodyId) && !isIdentityPose(matrix))
        tracks.set(
          bodyId,
          Array.from({ length: frame }, () => IN_PLACE),
        );
    }
    for (const [bodyId, keys] of tracks) {
      const matrix = placements.get(bodyId);
      keys.push(theShortWay(matrix ? nodeKey(matrix) : IN_PLACE, keys.at(-1)));
    }
  }

  const sorted = [...tracks].toSorted(([a], [b]) => (a < b ? -1 : 1));
  const channels = sorted.map(([bodyId, keys]) => ({
    bodyId,
    translation: changing(keys.map(({ translation }) => translation)),
    rotation: changing(keys.map(({ rotation }) => rotation)),
  }));
  return {
    name,
    times: Float32Array.from(times),
    channels: channels.filter(({ translation, rotation }) => translation ?? rotation),
    rest: new Map(sorted.map(([bodyId, [first = IN_PLACE]]) => [bodyId, first])),
  };
}

function changing(keys: readonly (readonly number[])[]): Float32Array | undefined {
  const stored = Float32Array.from(keys.flat());
  const size = stored.length / keys.length;
  return stored.some((value, at) => value !== stored[at % size]) ? stored : undefined;
}

/** A quaternion and its negative are one turn, but between keys on different sides players spin the long way round. */
function theShortWay(key: NodeKey, before: NodeKey | undefined): NodeKey {
  const agreement = key.rotation.reduce((sum, part, at) => sum + part * (before?.rotation[at] ?? 0), 0);
  return agreement < 0 ? { ...key, rotation: key.rotation.map((part) => 0 - part) } : key;
}

function nodeKey(matrix: readonly number[]): NodeKey {
  const [xx = 1, yx = 0, zx = 0, , xy = 0, yy = 1, zy = 0, , xz = 0, yz = 0, zz = 1, , dx = 0, dy = 0, dz = 0] = matrix;
  // Each row is the quaternion times four times one of its parts; that of the largest part loses no digits.
  const rows = [
    [1 + xx - yy - zz, xy + yx, xz + zx, zy - yz],
    [xy + yx, 1 - xx + yy - zz, yz + zy, xz - zx],
    [xz + zx, yz + zy, 1 - xx - yy + zz, yx - xy],
    [zy - yz, xz - zx, yx - xy, 1 + xx + yy + zz],
  ];
  const diagonal = rows.map((row, at) => row[at] ?? 0);
  const [x = 0, y = 0, z = 0, w = 1] = rows[xx + yy + zz > 0 ? 3 : diagonal.indexOf(Math.max(...diagonal))] ?? [];
  const length = Math.sqrt(x * x + y * y + z * z + w * w);
  return {
    translation: [dx, dz, 0 - dy].map((part) => part * 0.001),
    rotation: [x, z, 0 - y, w].map((part) => part / length),
  };
}
