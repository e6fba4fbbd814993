import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { evaluateFilletChamfer } from "#kernel/features/fillet/evaluate-fillet-chamfer.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";

import { addBlock, emptyModel, type EmptyModel } from "./kernel-context.ts";
import { solidMaker } from "./kernel-solids.ts";

type Fields<Feature extends FilletFeature | ChamferFeature> = Partial<Omit<Feature, "edges" | "kind">> &
  Pick<Feature, "kind">;
/** A fillet has a radius of 2, and a chamfer a distance of 2, unless they say something else. */
export type BlendFields = Fields<FilletFeature> | Fields<ChamferFeature>;
export type MakeSolid = (make: ReturnType<typeof solidMaker>) => TopoDS_Shape;

/** 20 wide, 30 deep and 10 high, with its front at y = 0. */
export const box: MakeSolid = (make) => make.box([20, 30, 10]);

export function edgeRefs(
  { context }: Pick<EmptyModel, "context">,
  body: BodyRecord,
  wanted: readonly string[],
): readonly EdgeRef[] {
  const keys = context.edgeKeysOf(body);
  const { edgeGeoms } = context.topologyOf(body.shape);
  return wanted.map((key) => {
    const signature = edgeGeoms[keys.indexOf(key)];
    if (!signature) throw new Error(`No edge ${key} among ${keys.join(" ")}`);
    return { bodyId: body.id, key, signature };
  });
}

/** Rounds or bevels the edges with those keys in a step called "f". */
export async function blendBlock(
  make: MakeSolid,
  edgeKeys: readonly string[],
  fields: BlendFields,
  model: EmptyModel = emptyModel(),
) {
  const { context, state } = model;
  const body = addBlock(model, make(solidMaker(context.oc)));
  const before = context.volumeOf(body.shape);
  const common = { id: "f", name: "Blend", suppressed: false, edges: edgeRefs(model, body, edgeKeys) };
  await evaluateFilletChamfer(
    fields.kind === "fillet" ? { radius: 2, ...common, ...fields } : { distance: 2, ...common, ...fields },
    state,
    context,
  );
  return {
    body,
    removed: before - context.volumeOf(body.shape),
    areaOf: (key: string) => body.faces.find((face) => face.key === key)?.area,
    keys: body.faces.map(({ key }) => key).toSorted(),
  };
}

/** What a fillet takes off a square edge, seen from its end. */
export const roundedOff = (radius: number): number => (1 - Math.PI / 4) * radius ** 2;
