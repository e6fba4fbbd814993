/*
 * Compares the time for a robot package with that for the same bodies as separate STL files. The
 * bodies are dense balls, so that writing meshes makes up a good part of both. They are put
 * straight into the store as a finished evaluation, each in a folder of its own that a component
 * refers to, and the joints string them into one chain. Both exports then go through the same
 * client.
 */
import { beforeAll, expect, it } from "vitest";

import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { commitAssembly } from "#store/assembly/commit-assembly.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { inTurns } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { ApiClient } from "#test/support/program/api-client.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { assemblyModule } from "../assembly-module.ts";

const PARTS = 20;
/** Rings and spokes of a ball of about 20,000 triangles. */
const GRID = 100;

/**
 * A ball of radius 4 around `centre`. The fields of the body that aren't replaced come from a box
 * with a side of 8.
 */
function ball(id: string, centre: Vec3): ResultBody {
  // Index 250 is ring 2, spoke 50. There is one ring more than there are rows of triangles, since
  // each row lies between two rings.
  const places = Array.from({ length: (GRID + 1) * GRID }, (_, at) => [Math.floor(at / GRID), at % GRID] as const);
  // Directions of length 1 from the centre, which serve as normals as they are and as positions
  // after scaling.
  const ways = places.map(([ring, spoke]): Vec3 => {
    const [down, round] = [(ring * Math.PI) / GRID, (2 * spoke * Math.PI) / GRID];
    return [Math.sin(down) * Math.cos(round), Math.sin(down) * Math.sin(round), Math.cos(down)];
  });
  const indices = places.flatMap(([ring, spoke]) => {
    // The last ring has none below it, which leaves 100 rows of 100 squares, so 20,000 triangles.
    if (ring === GRID) return [];
    // The remainder joins the last spoke to the first of the same ring; without it, spoke 99 would
    // reach into the next ring.
    const [a, b] = [ring * GRID + spoke, ring * GRID + ((spoke + 1) % GRID)];
    return [a, a + GRID, b, b, a + GRID, b + GRID];
  });
  const box = boxBody(id, centre, vecAdd(centre, [8, 8, 8]));
  const positions = Float32Array.from(ways.flatMap((way) => vecAdd(centre, vecScale(way, 4))));
  const mesh = { ...box.mesh, positions, normals: Float32Array.from(ways.flat()), indices: Uint32Array.from(indices) };
  return { ...box, mesh };
}

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule, assemblyModule]);
});

it("writes a robot about as fast as loose meshes", async () => {
  const kernel = new ScriptedKernel();
  documentStore.getState().attachKernel(kernel);
  await kernel.finishAll();
  await documentStore.getState().whenSettled();
  // Centres 10 apart with a radius of 4 leave a gap of 2 between neighbours.
  const bodies = Array.from({ length: PARTS }, (_, n) => ball(`part${n}`, [10 * n, 0, 0]));
  const ids = bodies.map(({ id }) => id);
  itemsStore.getState().setItemsMeta({
    names: {},
    folders: ids.map((id) => ({ id, name: id, collapsed: false })),
    parent: Object.fromEntries(ids.map((id) => [`body:${id}`, id])),
  });
  // Set only after the document has settled, so that no evaluation still under way replaces these
  // bodies.
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
  const components = ids.map((id) => ({ id, name: id, folderId: id }));
  // After the slice `n` lags one behind, so `ids[n]` is the part before `id`: j0 joins part0 to
  // part1, and 20 parts get 19 joints.
  const joints = ids.slice(1).map((id, n) => jointOf(`j${n}`, ids[n] ?? "", id));
  commitAssembly(assemblyOf(joints, { components }));

  const client = new ApiClient({ store: documentStore, kernel });
  // An answer without data fails the run, so that a quick refusal can't pass for a quick export.
  const write = async (method: string, params: object): Promise<void> =>
    expect(await client.ask(method, params)).toHaveProperty("data");
  // Without the SRDF the search for disabled collisions is left out, and no planning data is timed
  // that loose meshes don't have.
  const best = await inTurns(
    () => write("export.urdf", { srdf: false }),
    () => write("export.stl", { perItem: true }),
  );
  report({ what: `a robot of ${PARTS} links`, ...best, referenceIs: "export.stl with perItem", limit: 2 });
});
