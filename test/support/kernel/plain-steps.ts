/** Steps for tests of the kernel around them: they make boxes, and fail in the way they are told to. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { LibraryObject } from "#kernel/library/arena.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import { registerKernelModule } from "#kernel/model/evaluator-registry.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

interface BoxStep extends FeatureRecord {
  readonly kind: "testBox";
  readonly height: number;
  readonly color?: string;
}

interface EditStep extends FeatureRecord {
  readonly kind: "testEdit";
  readonly bodyId: string;
  /** "open" leaves one face of the body; the last three come after the step has changed everything it could. */
  readonly outcome: "taller" | "limited" | "open" | "failure" | "bug" | "trap";
}

export const boxStep = (id: string, height = 10, fields: Partial<BoxStep> = {}): BoxStep => ({
  id,
  name: `Box ${id}`,
  kind: "testBox",
  suppressed: false,
  height,
  ...fields,
});

/** Changes a body in the way of a cut. */
export const editStep = (id: string, boxId: string, outcome: EditStep["outcome"]): EditStep => ({
  id,
  name: `Edit ${id}`,
  kind: "testEdit",
  suppressed: false,
  bodyId: `body:${boxId}`,
  outcome,
  operation: "cut",
});

/** The steps that were applied since a test emptied the list. */
export const appliedSteps: string[] = [];

/** What the steps got from the library for their bodies: the shapes and the faces of their indexes. */
export const libraryObjects: LibraryObject[] = [];

registerKernelModule({
  id: "test",
  featureEvaluators: {
    async testBox({ id, name, height, color }: BoxStep, state: EvaluationState, context: KernelContext) {
      appliedSteps.push(id);
      const shape = boxShape(context, height);
      await Promise.resolve();
      context.addBody(
        state,
        { id: `body:${id}`, name, createdBy: id, shape, faces: facesFor(context, id, shape) },
        color,
      );
    },
    testEdit({ id, bodyId, outcome }: EditStep, state: EvaluationState, context: KernelContext) {
      appliedSteps.push(id);
      const body = requireBody(state, bodyId);
      if (outcome === "open") return replaceShape(context, id, body, context.facesOf(body.shape)[0] ?? body.shape);
      replaceShape(context, id, body, boxShape(context, 99));
      state.touch(bodyId);
      if (outcome === "taller") return;

      body.color = "#000000";
      context.addBody(state, { ...body, id: `body:${id}`, createdBy: id });
      state.bodies.delete(bodyId);
      context.warn("half done");
      if (outcome === "limited") {
        context.clock.limit(1000);
        return context.clock.requireTime();
      }
      if (outcome === "bug") {
        unlessItFails(context, () => {
          throw new TypeError("edge is undefined");
        });
        return;
      }
      if (outcome === "trap") throw new WebAssembly.RuntimeError("unreachable");
      context.fail("Too tall", { bodyId });
    },
  },
});

const boxShape = ({ oc }: KernelContext, height: number): TopoDS_Shape =>
  new oc.BRepPrimAPI_MakeBox(10, 10, height).Shape();

function replaceShape(context: KernelContext, id: string, body: BodyRecord, shape: TopoDS_Shape): void {
  body.shape = shape;
  body.faces = facesFor(context, id, shape);
}

function facesFor(context: KernelContext, id: string, shape: TopoDS_Shape): readonly FaceRecord[] {
  const { describeShape, topologyOf, withKeys } = context;
  const faces = describeShape(shape);
  libraryObjects.push(shape, ...topologyOf(shape).faces);
  return withKeys(
    faces,
    faces.map((_, index) => ({ key: `${id}:face:${index}`, aliases: [] })),
  );
}
