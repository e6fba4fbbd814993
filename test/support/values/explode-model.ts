/*
 * Turns plain boxes into the context of an assembly, so that a caller gives only corners and ids.
 * Each box becomes a body, and each body that isn't loose goes to a component whose folder has the
 * same id. Components, folders and the parent map all come from that one list of ids, which keeps
 * them in step.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { EMPTY_ASSEMBLY, type AssemblyDocument } from "#foundation/model/assembly/assembly-document.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import { boxBody } from "../view/box-body.ts";

type Corners = readonly [min: Vec3, max: Vec3];

interface ModelFields extends Partial<Omit<AssemblyDocument, "assembly">> {
  readonly assembly?: Partial<AssemblyDocument["assembly"]>;
  /** Folder by folder, for sub-assemblies. */
  readonly inside?: Readonly<Record<string, string>>;
  /** Component by body, for components of several boxes. */
  readonly partOf?: Readonly<Record<string, string>>;
  readonly features?: readonly FeatureRecord[];
  /** Bodies in no component. */
  readonly loose?: readonly string[];
}

/** Boxes named after the components that hold them, each in a folder of that name. */
export function boxModel(
  boxes: Readonly<Record<string, Corners>>,
  { assembly, inside = {}, partOf = {}, loose = [], features = [], ...document }: ModelFields = {},
): BodyTransformContext {
  const bodies = Object.entries(boxes).map(([id, [min, max]]) => boxBody(id, min, max, { name: id }));
  const owned = bodies.filter(({ id }) => !loose.includes(id)).map(({ id }) => id);
  // With partOf { lid: "case" }, the box "lid" goes to "case"; a box without an entry is its own
  // component.
  const folderOf = (id: string): string => partOf[id] ?? id;
  // The set keeps one folder where boxes share a component. Values of `inside` are added because a
  // parent may own no box; its keys are not, so each must occur here already.
  const folderIds = [...new Set([...owned.map(folderOf), ...Object.values(inside)])];
  const components = folderIds.map((id) => ({ id, name: id, folderId: id }));
  // Later spreads win: given `components` replace the derived ones, but the folders below stay
  // derived.
  const assemblyDocument = {
    motionStudies: [],
    explodeViews: [],
    ...document,
    assembly: { ...EMPTY_ASSEMBLY, components, ...assembly },
  };
  // The prefixes keep body "a" and folder "a" apart in one map. Loose bodies get no parent.
  return bodyTransformContext({ assemblyDocument, features, parameters: [], evaluation: { sketches: [] } }, bodies, {
    names: {},
    folders: folderIds.map((id) => ({ id, name: id, collapsed: false })),
    parent: {
      ...Object.fromEntries(owned.map((id) => [`body:${id}`, folderOf(id)])),
      ...Object.fromEntries(Object.entries(inside).map(([id, parent]) => [`folder:${id}`, parent])),
    },
  });
}
