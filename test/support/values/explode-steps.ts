import type { ExplodeStep } from "#foundation/model/explode/explode-view.ts";

/** A step of the components with those ids. */
export const explodeStepOf = (
  componentIds: string | readonly string[],
  fields: Partial<ExplodeStep> = {},
): ExplodeStep => ({
  id: `lift-${String(componentIds)}`.replaceAll(",", "-"),
  name: `Lift ${String(componentIds)}`,
  components: [componentIds].flat().map((componentId) => ({ kind: "component", componentId })),
  direction: [0, 0, 1],
  distance: 20,
  ...fields,
});
