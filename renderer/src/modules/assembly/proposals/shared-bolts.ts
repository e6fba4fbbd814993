import { vecAt, vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { boxDistance, type Box3 } from "#foundation/geometry/box3.ts";
import {
  areCoaxial,
  axialExtent,
  axialOverlap,
  cylinderCrests,
  type ThreadCrest,
} from "#foundation/model/crests/cylinder-crest.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** Between the radii of a bolt and its hole. */
const MOST_GAP = 1;
/** Of the radius: a hole for a thread is narrower by half the pitch. */
const MOST_OVERLAP = 0.25;
/** How far a head may lie in the hole that it closes. */
const SUNK = 0.05;

/** A screw, or another bolt with a head, that goes through both parts. */
export interface SharedBolt {
  readonly body: ResultBody;
  /** Its hole in either part, or its own side in the part that it belongs to. */
  readonly onA: ThreadCrest;
  readonly onB: ThreadCrest;
}

interface BoredPart {
  readonly key: string;
  readonly bodies: readonly ResultBody[];
  readonly box: Box3;
}

export const pairKey = (a: Pick<BoredPart, "key">, b: Pick<BoredPart, "key">): string => `${a.key} ${b.key}`;

/** By pair of parts, of which the first stands before the second. */
export function sharedBolts(
  bodies: readonly ResultBody[],
  parts: readonly BoredPart[],
): ReadonlyMap<string, readonly SharedBolt[]> {
  // A head lies in the wider hole above that of its shank.
  const bored = parts.map((part) => ({
    ...part,
    holes: part.bodies
      .flatMap(cylinderCrests)
      .filter(({ internal }) => internal)
      .toSorted((a, b) => a.radius - b.radius),
  }));
  const found = new Map<string, SharedBolt[]>();
  for (const body of bodies) {
    const [main, ...others] = cylinderCrests(body)
      .filter(({ internal }) => !internal)
      .toSorted((a, b) => b.face.area - a.face.area);
    if (!main) continue;
    const pins = [main, ...others.filter((pin) => areCoaxial(pin, main))];
    const held = bored
      .filter(({ bodies: own, box }) => boxDistance(box, [body.min, body.max]) === 0 && !isAlone(body, own))
      .flatMap(({ key, bodies: own, holes }) => {
        if (own.includes(body)) return { key, side: main };
        const side = holes.find((hole) => pins.some((pin) => isFitted(pin, hole)));
        return side ? { key, side } : [];
      });
    const holes = held.map(({ side }) => side).filter(({ internal }) => internal);
    if (held.length < 2 || !hasHead(pins, holes)) continue;
    for (const [index, a] of held.entries()) {
      for (const b of held.slice(index + 1)) addToList(found, pairKey(a, b), { body, onA: a.side, onB: b.side });
    }
  }
  return found;
}

const isAlone = (body: ResultBody, part: readonly ResultBody[]): boolean => part.length === 1 && part[0] === body;

function isFitted(pin: ThreadCrest, hole: ThreadCrest): boolean {
  const gap = hole.radius - pin.radius;
  if (gap > MOST_GAP || gap < -MOST_OVERLAP * pin.radius) return false;
  return areCoaxial(pin, hole) && axialOverlap(pin, hole) > 0.001;
}

/** It is wider than the holes before all of them, or behind. The wheel of an axle is so between them. */
function hasHead(pins: readonly ThreadCrest[], holes: readonly ThreadCrest[]): boolean {
  const shanks = pins.filter((pin) => holes.some((hole) => isFitted(pin, hole)));
  const [shank] = shanks;
  if (!shank) return false;
  const { body, origin, dir } = shank;
  const width = Math.max(...[...shanks, ...holes].map(({ radius }) => radius)) + 0.01;
  let [low, high] = [Infinity, -Infinity];
  for (let vertex = 0; 3 * vertex < body.mesh.positions.length; vertex++) {
    const offset = vecSub(vecAt(body.mesh.positions, vertex), origin);
    const height = vecDot(offset, dir);
    if (vecDot(offset, offset) - height * height <= width * width) continue;
    [low, high] = [Math.min(low, height), Math.max(high, height)];
  }
  const reaches = holes.map((hole) => axialExtent(hole, shank));
  return low <= high && (reaches.every(([, to]) => to <= low + SUNK) || reaches.every(([from]) => from >= high - SUNK));
}
