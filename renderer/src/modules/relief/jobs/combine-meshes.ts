import type { Manifold } from "manifold-3d";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { weldMesh, type TriangleMesh } from "#foundation/geometry/triangles/weld-mesh.ts";
import { meshSizeProblem } from "#foundation/model/reference-mesh/mesh-payload.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

import { verticesInPlane, type PlacedMesh } from "../grid/plane-space.ts";
import type { JobProgress } from "../job-progress.ts";
import { solidDisplayMesh, turnOver } from "../solid/display-mesh.ts";
import { closedSolidFromMesh, notClosed, trianglesOf, withMeshEngine, type MeshEngine } from "../solid/mesh-engine.ts";
import { separateTouching } from "../solid/separate-touching.ts";
import { uniteShells } from "../solid/unite-shells.ts";

import { unusableInput } from "./unusable-input.ts";

export interface BooleanInput extends PlacedMesh {
  readonly label: string;
}

export interface MeshBoolean {
  readonly add: readonly BooleanInput[];
  readonly subtract: readonly BooleanInput[];
}

const WORLD = principalPlaneFrame("XY", 0);

/** The union of `add` less the union of `subtract`. */
export async function combineMeshes(
  { add, subtract }: MeshBoolean,
  progress: JobProgress = () => {},
): Promise<ReturnType<typeof solidDisplayMesh>> {
  let made = 0;
  const triangles = await withMeshEngine((engine) => {
    const solidOf = (input: BooleanInput): Manifold => {
      progress(made++ / (add.length + subtract.length + 1), input.label);
      return usableSolid(engine, input);
    };
    const united = (inputs: readonly BooleanInput[]): Manifold =>
      engine.own(engine.library.Manifold.union(inputs.map(solidOf)));
    if (subtract.length === 0) return trianglesOf(united(add));
    return trianglesOf(withoutFilms(engine, engine.own(united(add).subtract(united(subtract)))));
  });
  if (triangles.indices.length === 0) throw new ApiError("invalidParams", "The result is empty");
  const result = solidDisplayMesh(triangles, WORLD);
  const problem = meshSizeProblem(result.mesh);
  if (problem !== undefined) throw new ApiError("invalidParams", problem);
  return result;
}

/** In millimetres, on average. */
const THINNEST = 0.005;

/** Surfaces that only nearly match, as those of a scan and its solid, leave films between them that nobody can print. */
function withoutFilms({ library, own }: MeshEngine, solid: Manifold): Manifold {
  const pieces = solid.decompose().map((piece) => own(piece));
  const bodies = pieces.filter((piece) => 2 * Math.abs(piece.volume()) > THINNEST * piece.surfaceArea());
  return bodies.length === pieces.length ? solid : own(library.Manifold.compose(bodies));
}

function usableSolid(engine: MeshEngine, { label, indices, ...placed }: BooleanInput): Manifold {
  const mesh = { positions: verticesInPlane({ ...placed, indices }, WORLD), indices };
  try {
    return weldedSolid(engine, mesh);
  } catch {
    // Where walls nearly touch, welding can join what is apart.
    try {
      return weldedSolid(engine, mesh, 0);
    } catch (error) {
      throw unusableInput(`${label}: ${errorText(error)}`);
    }
  }
}

function weldedSolid(engine: MeshEngine, triangles: TriangleMesh, tolerance?: number): Manifold {
  const welded = weldMesh(triangles, tolerance);
  const mesh = { positions: new Float32Array(welded.positions), indices: welded.indices };
  const volume = signedVolume(mesh);
  // The engine takes a mesh that is inside out without complaint, and would add what is to be cut away.
  if (volume < 0) turnOver(mesh.indices);
  const lostVolume = (solid: Manifold): number => Math.abs(solid.volume() - Math.abs(volume));
  const solid = closedSolidFromMesh(engine, mesh);
  if (lostVolume(solid) <= 1e-7 * boxVolume(solid)) return uniteShells(engine, solid);
  // At an edge with four triangles it guesses which belong together, and loses material when it guesses wrong.
  const separated = closedSolidFromMesh(engine, separateTouching(mesh));
  if (lostVolume(separated) <= 1e-3 * Math.abs(volume)) return uniteShells(engine, separated);
  throw notClosed("NotManifold");
}

function boxVolume(solid: Manifold): number {
  const { min, max } = solid.boundingBox();
  return (max[0] - min[0]) * (max[1] - min[1]) * (max[2] - min[2]);
}
