/*
 * Wraps the Manifold library: loads it once, lends it to a piece of work, and frees what that work
 * made. Within the work, meshes become solids and outlines become cross-sections, both registered
 * through `own`, and trianglesOf turns a result back into plain arrays.
 */
import createEngine, { type CrossSection, type Manifold, type ManifoldToplevel } from "manifold-3d";
import engineAddress from "manifold-3d/manifold.wasm?url";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { Loops } from "../relief.ts";

export class ManifoldUnavailableError extends Error {
  override readonly name = "ManifoldUnavailableError";
}

/** The library for one piece of work. What it makes lies outside garbage collection, so it must go through `own`. */
export interface MeshEngine {
  readonly library: ManifoldToplevel;
  readonly own: <Made extends { delete(): void }>(made: Made) => Made;
}

/**
 * Holds the promise rather than the library, so that calls made during loading share one load.
 */
let loading: Promise<ManifoldToplevel> | null = null;

async function loadManifold(): Promise<ManifoldToplevel> {
  // Run from its sources in Node, the library finds its file itself.
  const findsItsFile = import.meta.env.SSR && !engineAddress.startsWith("file:");
  try {
    const library = await (findsItsFile ? createEngine() : createEngine({ locateFile: () => engineAddress }));
    library.setup();
    return library;
  } catch (error) {
    // Without this, the failed promise would be kept and later calls could not try again.
    loading = null;
    throw new ManifoldUnavailableError(`The mesh engine (Manifold, WebAssembly) cannot load here: ${errorText(error)}`);
  }
}

/** Loads the library on first use, and releases what the work owns however it ends. */
export async function withMeshEngine<Result>(work: (engine: MeshEngine) => Result): Promise<Result> {
  const library = await (loading ??= loadManifold());
  const owned: { delete(): void }[] = [];
  try {
    // The work must be synchronous. If it returned a promise, the objects it owns would be deleted
    // before that promise went on.
    return work({
      library,
      own(made) {
        owned.push(made);
        return made;
      },
    });
  } finally {
    for (const made of owned) made.delete();
  }
}

export const notClosed = (status: string): Error => new Error(`The mesh is not a closed solid (${status})`);

export function closedSolidFromMesh({ library, own }: MeshEngine, { positions, indices }: IndexedMesh): Manifold {
  const mesh = new library.Mesh({ numProp: 3, vertProperties: positions, triVerts: indices });
  // Joins vertices that share a place along open edges; a mesh with doubled vertices at its
  // creases would otherwise not count as closed.
  mesh.merge();
  try {
    return own(new library.Manifold(mesh));
  } catch (error) {
    // An error with a code is the library's verdict on the mesh; others pass through unchanged.
    throw isRecord(error) && isString(error.code) ? notClosed(error.code) : error;
  }
}

export function trianglesOf(solid: Manifold): IndexedMesh {
  // A failed boolean does not throw but leaves its reason in the status, so this is read before
  // the triangles.
  const status = solid.status();
  if (status !== "NoError") throw new Error(`Boolean failed (${status})`);
  const { vertProperties, triVerts } = solid.getMesh();
  return { positions: vertProperties, indices: triVerts };
}

export function crossSectionOf({ library, own }: MeshEngine, loops: Loops): CrossSection {
  const polygons = loops.map((loop) => loop.map(([u, v]): [number, number] => [u, v]));
  // Under this rule the direction of a loop does not matter, and a loop within another makes a
  // hole: a point inside both is enclosed twice, which is even, and so lies outside.
  return own(new library.CrossSection(polygons, "EvenOdd"));
}
