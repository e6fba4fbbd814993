import type { Box, Manifold } from "manifold-3d";

import { turnOver } from "./display-mesh.ts";
import { closedSolidFromMesh, trianglesOf, type MeshEngine } from "./mesh-engine.ts";

const contains = (outer: Box, inner: Box): boolean =>
  outer.min.every((least, axis) => least <= (inner.min[axis] ?? 0)) &&
  outer.max.every((most, axis) => most >= (inner.max[axis] ?? 0));

/**
 * A mesh may hold several shells: parts that overlap, cavities within them, and parts that are inside out. The engine
 * counts each part of space as often as shells go around it, so here they become one solid.
 */
export function uniteShells(engine: MeshEngine, solid: Manifold): Manifold {
  const { Manifold: Solid } = engine.library;
  const shells = solid.decompose().map((shell) => engine.own(shell));
  if (shells.length === 1) return solid;
  const bodies = shells
    .filter((shell) => shell.volume() > 0)
    .toSorted((a, b) => a.volume() - b.volume())
    .map((shell) => ({ shell, box: shell.boundingBox(), cavities: new Array<Manifold>() }));
  const insideOut: Manifold[] = [];
  for (const shell of shells) {
    if (shell.volume() > 0) continue;
    const around = bodies.find(({ box }) => contains(box, shell.boundingBox()));
    (around?.cavities ?? insideOut).push(turnedOver(engine, shell));
  }
  const united = (parts: readonly Manifold[]): Manifold => engine.own(Solid.union(parts));
  const hollow = bodies.map(({ shell, cavities }) =>
    cavities.length === 0 ? shell : engine.own(shell.subtract(united(cavities))),
  );
  return united([...hollow, ...insideOut]);
}

function turnedOver(engine: MeshEngine, shell: Manifold): Manifold {
  const mesh = trianglesOf(shell);
  turnOver(mesh.indices);
  return closedSolidFromMesh(engine, mesh);
}
