import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { fieldsOf, recordsIn } from "#foundation/basics/values/fields-of.ts";
import { isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import type { ProjectTemplate } from "#store/modules/project-templates.ts";

type Params = Readonly<Record<string, unknown>>;
type SketchPlane = PrincipalPlane | Params;
export type TemplateCall = Parameters<ProjectTemplate["build"]>[0];

interface MadeSketch {
  readonly featureId: string;
  /** The names of the first shape's dimensions, by their roles such as "width". */
  readonly dimensions: Params;
  /** The ids of their centres. */
  readonly circles: readonly string[];
}

/** A face with its centroid, or an edge with its midpoint. */
interface Listed {
  readonly ref: { readonly bodyId: string; readonly key: string };
  readonly at: Vec3;
}

export const rectangleProfile = (x: number, y: number, width: number, height: number): Params => ({
  kind: "rectangle",
  x,
  y,
  width,
  height,
});
/** Takes formulas by the roles of its dimensions. */
export const circleProfile = (cx: number, cy: number, radius: number, expressions: Params = {}): Params => ({
  kind: "circle",
  cx,
  cy,
  radius,
  expressions,
});
export const onFace = (face: Params | undefined): Params => ({ kind: "face", face });
export const holesAt = (...places: readonly (readonly [u: number, v: number])[]): readonly Params[] =>
  places.map(([u, v]) => ({ kind: "point", u, v }));
export const nearlyEqual = (a: number, b: number): boolean => Math.abs(a - b) < 1e-6;

/** The few requests of the agent API that templates are written in. */
export function templateApi(call: TemplateCall) {
  async function create(kind: string, params: Params): Promise<MadeSketch> {
    const answer = await call("feature.create", { kind, params });
    if (!isRecord(answer) || !isString(answer.featureId)) throw new Error(`No ${kind} step was made`);
    const shapes = recordsIn(answer.shapes);
    return {
      featureId: answer.featureId,
      dimensions: fieldsOf(shapes[0]?.dimensions),
      circles: shapes.flatMap(({ kind: shape, entityIds }) =>
        shape === "circle" && Array.isArray(entityIds) ? entityIds.filter(isString).slice(0, 1) : [],
      ),
    };
  }
  const list =
    (method: string, place: string) =>
    async (bodyId: string, select: string): Promise<readonly Listed[]> =>
      recordsIn(await call(method, { bodyId, select })).flatMap(({ key, [place]: at }) =>
        isString(key) && isVec3(at) ? [{ ref: { bodyId, key }, at }] : [],
      );
  return {
    create,
    param: (name: string, value: number) => call("parameter.create", { name, unit: "mm", value }),
    sketch: (plane: SketchPlane, ...profiles: readonly Params[]) =>
      create("sketch", {
        plane: isString(plane) ? { kind: "plane", plane, offset: 0 } : plane,
        ...(profiles.length > 0 && { profiles }),
      }),
    /** Takes formulas by the roles of the dimensions. */
    async drive({ featureId, dimensions }: MadeSketch, formulas: Readonly<Record<string, string>>): Promise<void> {
      for (const [role, expression] of Object.entries(formulas)) {
        // oxlint-disable-next-line no-await-in-loop -- a session takes one request at a time
        await call("sketch.setDimension", { featureId, dimension: dimensions[role], expression });
      }
    },
    /** Answers the id of the body that it makes, if it makes one. */
    async extrude({ featureId }: MadeSketch, options: Params): Promise<string> {
      const made = await create("extrude", { profile: { kind: "sketch", featureId }, ...options });
      return featureBodyId(made.featureId);
    },
    /** With a radius or a formula for it. */
    fillet: (bodyId: string, select: string, radius: number | string) =>
      create("fillet", { edges: [{ bodyId, select }], [isString(radius) ? "radiusExpression" : "radius"]: radius }),
    faces: list("faces.list", "centroid"),
    edges: list("edges.list", "midpoint"),
  };
}

export type TemplateApi = ReturnType<typeof templateApi>;
