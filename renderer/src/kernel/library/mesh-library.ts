import Manifold, { type ManifoldToplevel, type triangulate } from "manifold-3d";

import type { Box3 } from "#foundation/geometry/box3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

/** Splits polygons, the outer one anticlockwise and its holes clockwise, into triangles of their corners. */
export type Triangulate = typeof triangulate;

/** What the kernel asks of the library for plain triangles. */
export interface MeshLibrary {
  /** Splits outlines in a plane into triangles. */
  readonly triangulate: Triangulate;
  /** The volume that two meshes share; null unless both are closed. */
  readonly commonVolume: (a: IndexedMesh, b: IndexedMesh) => number | null;
  /** A closed surface around each piece of space where the function is positive. */
  readonly surfacesAround: (
    depthAt: (x: number, y: number, z: number) => number,
    grid: SurfaceGrid,
  ) => readonly IndexedMesh[];
}

export interface SurfaceGrid {
  /** Must hold all that is positive. */
  readonly bounds: Box3;
  /** What is narrower may be missed; all lengths are in millimetres. */
  readonly spacing: number;
  /** How far a surface may stray for the sake of fewer triangles. */
  readonly tolerance: number;
}

/** In a browser the address of the library's file has to be given; Node finds it. */
export async function loadMeshLibrary(address?: string): Promise<MeshLibrary> {
  const manifold = await (address === undefined ? Manifold() : Manifold({ locateFile: () => address }));
  manifold.setup();
  return {
    triangulate: (...input) => manifold.triangulate(...input),
    commonVolume(a, b) {
      const [first, second] = [solidOf(manifold, a), solidOf(manifold, b)];
      const common = first && second && first.intersect(second);
      const volume = common?.volume() ?? null;
      for (const solid of [first, second, common]) solid?.delete();
      return volume;
    },
    surfacesAround(depthAt, { bounds: [min, max], spacing, tolerance }) {
      const whole = manifold.Manifold.levelSet(
        ([x, y, z]) => depthAt(x, y, z),
        { min: [...min], max: [...max] },
        spacing,
        0,
        tolerance / 5,
      );
      const plain = whole.simplify(tolerance);
      const pieces = plain.decompose();
      const surfaces = pieces.map((piece) => {
        const { vertProperties, triVerts } = piece.getMesh();
        return { positions: vertProperties, indices: triVerts };
      });
      for (const solid of [whole, plain, ...pieces]) solid.delete();
      return surfaces;
    },
  };
}

function solidOf(manifold: ManifoldToplevel, { positions, indices }: IndexedMesh) {
  const mesh = new manifold.Mesh({ numProp: 3, vertProperties: positions, triVerts: indices });
  // Each face brings its own vertices.
  mesh.merge();
  try {
    return new manifold.Manifold(mesh);
  } catch {
    return null;
  }
}
