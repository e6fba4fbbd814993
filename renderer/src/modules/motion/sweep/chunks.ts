import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecDistance, vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxCentre, boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import { cornersOf, pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";

/** A box around a piece of a body's surface, by its centre and half its sides. */
export interface SweepChunk {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly halfX: number;
  readonly halfY: number;
  readonly halfZ: number;
  /** Of the ball around it. */
  readonly radius: number;
}

export interface SweepBody {
  readonly id: string;
  readonly whole: SweepChunk;
  /** Worked out when another body first comes near. */
  readonly chunks: () => readonly SweepChunk[];
}

const CELLS_ALONG_DIAGONAL = 12;
const MAX_DEPTH = 10;

function chunkOf(box: Box3, margin: number): SweepChunk {
  const [x, y, z] = boxCentre(box);
  const size = boxSize(box);
  const [halfX, halfY, halfZ] = [size[0] / 2 + margin, size[1] / 2 + margin, size[2] / 2 + margin];
  return { x, y, z, halfX, halfY, halfZ, radius: Math.hypot(halfX, halfY, halfZ) };
}

/** For each cell of a grid, the box of the triangles whose middles lie in it; long ones are quartered first. */
function chunkMeshBoxes(mesh: BodyMesh, cell: number): readonly Box3[] {
  const boxes = new Map<string, Box3>();
  const add = (a: Vec3, b: Vec3, c: Vec3, depth: number): void => {
    if (depth < MAX_DEPTH && Math.max(vecDistance(a, b), vecDistance(b, c), vecDistance(c, a)) > cell) {
      const [ab, bc, ca] = [vecMix(a, b, 0.5), vecMix(b, c, 0.5), vecMix(c, a, 0.5)];
      add(a, ab, ca, depth + 1);
      add(ab, b, bc, depth + 1);
      add(ca, bc, c, depth + 1);
      add(ab, bc, ca, depth + 1);
      return;
    }
    const place = (axis: 0 | 1 | 2): number => Math.floor((a[axis] + b[axis] + c[axis]) / (3 * cell));
    const key = `${place(0)} ${place(1)} ${place(2)}`;
    const box = boxes.get(key);
    boxes.set(key, boxAround(box ? [box[0], box[1], a, b, c] : [a, b, c]));
  };
  for (let triangle = 0; triangle < mesh.indices.length / 3; triangle += 1) {
    const [a, b, c] = cornersOf(mesh, triangle);
    add(pointOf(mesh, a), pointOf(mesh, b), pointOf(mesh, c), 0);
  }
  return [...boxes.values()];
}

const known = new WeakMap<BodyMesh["positions"], readonly SweepChunk[]>();

export function prepareSweepBody({ id, min, max, mesh, faces }: ResultBody): SweepBody {
  const diagonal = vecDistance(min, max);
  // Twice as far as the coarsest mesh strays from its faces.
  const margin = 2 * clamp(0.002 * diagonal, 0.02, 0.5);
  const whole = chunkOf([min, max], margin);
  const cut = (): readonly SweepChunk[] => {
    // Something could pass through a face without triangles unseen.
    if (mesh.indices.length === 0 || faces.some(({ triangleCount }) => triangleCount === 0)) return [whole];
    return chunkMeshBoxes(mesh, Math.max(diagonal / CELLS_ALONG_DIAGONAL, 0.001)).map((box) => chunkOf(box, margin));
  };
  return {
    id,
    whole,
    chunks() {
      const chunks = known.get(mesh.positions) ?? cut();
      known.set(mesh.positions, chunks);
      return chunks;
    },
  };
}
