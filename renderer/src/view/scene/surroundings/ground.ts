import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ContactShadow, FlatBatch, ShadowCaster } from "#view/render/frame.ts";

import type { ShownBody } from "../bodies/shown-bodies.ts";

import { environmentPreset, type Environment } from "./environment.ts";

/** Null when the environment shows no ground. */
export function groundHeight({ ground }: Environment, bounds: Bounds | null): number | null {
  if (ground === "off" || !bounds) return null;
  return ground === "model" ? bounds.min[2] : 0;
}

const DISC_SECTORS = 64;

const discRadius = ({ min, max }: Bounds): number => 2.5 * Math.max(max[0] - min[0], max[1] - min[1], 10);

/** The box around the disc under a model; null when the environment shows no ground. */
export function groundBounds(environment: Environment, bounds: Bounds | null): Bounds | null {
  const z = groundHeight(environment, bounds);
  if (!bounds || z === null) return null;
  const { min, max } = bounds;
  const radius = discRadius(bounds);
  const [x, y] = [(min[0] + max[0]) / 2, (min[1] + max[1]) / 2];
  return { min: [x - radius, y - radius, z], max: [x + radius, y + radius, z] };
}

/** A disc under the model that fades out towards its rim. */
export function groundDisc({ preset }: Environment, bounds: Bounds, z: number): FlatBatch {
  const { min, max } = bounds;
  const center: Vec3 = [(min[0] + max[0]) / 2, (min[1] + max[1]) / 2, z];
  const radius = discRadius(bounds);
  const rim = (sector: number): Vec3 => {
    const angle = (2 * Math.PI * sector) / DISC_SECTORS;
    return [center[0] + radius * Math.cos(angle), center[1] + radius * Math.sin(angle), z];
  };
  const sectors = Array.from({ length: DISC_SECTORS }, (_, sector) => [center, rim(sector), rim(sector + 1)]);
  const { ground } = environmentPreset(preset);
  return {
    positions: new Float32Array(sectors.flat(2)),
    colors: Float32Array.from({ length: 12 * DISC_SECTORS }, (_, at) => ground[at % 4] ?? (at % 12 === 3 ? 0.55 : 0)),
    mode: "triangles",
    depthTest: true,
    noClip: true,
  };
}

export interface Casters {
  readonly casters: readonly ShadowCaster[];
  readonly bounds: Bounds;
  /** The same for the same meshes in the same places. */
  readonly key: string;
}

const serials = new WeakMap<object, number>();
let lastSerial = 0;

function serialOf(part: object): number {
  const known = serials.get(part);
  if (known !== undefined) return known;
  lastSerial += 1;
  serials.set(part, lastSerial);
  return lastSerial;
}

export function shadowCasters(solids: readonly ShownBody[]): Casters | null {
  const bounds = joinBounds(solids.map((body) => body.bounds));
  if (!bounds) return null;
  const casters = solids.map(({ source: { mesh }, model }) => ({
    positions: mesh.positions,
    indices: mesh.indices,
    model,
  }));
  const key = casters.map(({ positions, model }) => `${serialOf(positions)}${model ? `:${serialOf(model)}` : ""}`);
  return { casters, bounds, key: key.join() };
}

/** The shadow that bodies cast on the ground at this height. */
export function contactShadow({ casters, bounds, key }: Casters, z: number, isLight: boolean): ContactShadow {
  const { min, max } = bounds;
  const margin = Math.max(4, 0.3 * Math.max(max[0] - min[0], max[1] - min[1], 1));
  return {
    key: `${key}@${z}`,
    z,
    min: [min[0] - margin, min[1] - margin],
    max: [max[0] + margin, max[1] + margin],
    top: Math.max(max[2], z + 0.001),
    casters,
    strength: isLight ? 0.45 : 0.7,
    pool: isLight ? 0 : 0.07,
  };
}
