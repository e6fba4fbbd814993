/** MuJoCo, a physics engine that knows nothing of us, reads what we wrote and says where the links are. */
import loadMujoco from "@mujoco/mujoco";

import type { RigidTransform } from "#foundation/geometry/placement.ts";

interface PackageFile {
  readonly path: string;
  readonly bytes: Uint8Array;
}

const [BODY, JOINT] = [1, 3];
let folders = 0;

const mujoco = await loadMujoco();

const numbers = (values: ArrayLike<number>, at: number, count: number): readonly number[] =>
  Array.from({ length: count }, (_, index) => Number(values[at * count + index]));

/** Keeps links that are fixed to others apart, which it would melt together. */
const withSeparateLinks = (urdf: string): string =>
  urdf.replace(/<robot [^>]*>/u, '$&<mujoco><compiler fusestatic="false" strippath="false"/></mujoco>');

/** In a folder of their own: it remembers meshes by their paths. */
function openModel(files: readonly PackageFile[], main: string) {
  const folder = `/robot-${(folders += 1)}`;
  for (const { path, bytes } of files) {
    const file = `${folder}/${path}`;
    mujoco.FS.mkdirTree(file.slice(0, file.lastIndexOf("/")), 0o777);
    mujoco.FS.writeFile(file, bytes);
  }
  const model = mujoco.MjModel.from_xml_path(`${folder}/${main}`);
  return { model, data: new mujoco.MjData(model) };
}

export interface JudgedMass {
  readonly mass: number;
  readonly centre: readonly number[];
  /** The principal moments, the largest first. */
  readonly moments: readonly number[];
}

/** `place` takes the positions of joints by name and answers where the links are, in metres. */
export function simulateRobot(files: readonly PackageFile[]) {
  const urdf = files.find(({ path }) => path.endsWith(".urdf"));
  const text = withSeparateLinks(new TextDecoder().decode(urdf?.bytes));
  const main = { path: "robot.urdf", bytes: new TextEncoder().encode(text) };
  const { model, data } = openModel([...files, main], main.path);
  const indexOf = (kind: number, name: string): number => {
    const index = mujoco.mj_name2id(model, kind, name);
    if (index < 0) throw new Error(`MuJoCo knows no "${name}"`);
    return index;
  };
  return {
    place(positions: ReadonlyMap<string, number>): (link: string) => RigidTransform {
      for (const [joint, value] of positions) data.qpos[model.jnt_qposadr[indexOf(JOINT, joint)]] = value;
      mujoco.mj_forward(model, data);
      return (link) => {
        const body = indexOf(BODY, link);
        const [x = 0, y = 0, z = 0] = numbers(data.xpos, body, 3);
        const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0, i = 0] = numbers(data.xmat, body, 9);
        return { m: [a, b, c, d, e, f, g, h, i], t: [x, y, z] };
      };
    },
    massOf: (link: string): JudgedMass => massOf(model, indexOf(BODY, link)),
  };
}

type Model = ReturnType<typeof openModel>["model"];

const massOf = (model: Model, body: number): JudgedMass => ({
  mass: Number(model.body_mass[body]),
  centre: numbers(model.body_ipos, body, 3),
  moments: numbers(model.body_inertia, body, 3).toSorted((a, b) => b - a),
});

/** What it computes itself for the solid within an STL in metres, of that density in kg/m³. */
export function massOfMesh(stl: Uint8Array, density: number): JudgedMass {
  const scene =
    '<mujoco><asset><mesh name="m" file="solid.stl" inertia="exact"/></asset><worldbody><body><freejoint/>' +
    `<geom type="mesh" mesh="m" density="${density}"/></body></worldbody></mujoco>`;
  const files = [
    { path: "solid.stl", bytes: stl },
    { path: "solid.xml", bytes: new TextEncoder().encode(scene) },
  ];
  return massOf(openModel(files, "solid.xml").model, 1);
}

/** By what share two masses, or any of their moments, differ at most. */
export const massError = (a: JudgedMass, b: JudgedMass): number =>
  [a.mass / b.mass, ...a.moments.map((moment, index) => moment / (b.moments[index] ?? 0))].reduce(
    (most, ratio) => Math.max(most, Math.abs(ratio - 1)),
    0,
  );
