/*
 * Checks which sources and placements a component instance step accepts, and the exact refusal for
 * the others. The cases each replace one field of a valid step and expect a message that gives the
 * path of the bad field below features[0].
 */
import { expect, it } from "vitest";

import { FEATURE_CONTEXT } from "../../document/validation-contexts.ts";

import { componentInstanceKind } from "./component-instance.ts";

const source = { kind: "bodies", bodyIds: ["body:a"] };
const placements = [{ translate: [1, 2, 3] }];
/**
 * Spreads the fields last so that they win over the valid ones, and returns a function because
 * toThrow has to make the call itself.
 */
const refusalOf = (fields: object) => () =>
  componentInstanceKind.validate(
    { id: "i", name: "", kind: "componentInstance", suppressed: false, source, placements, ...fields },
    "features[0]",
    FEATURE_CONTEXT,
  );

it.each<[fields: object, refusal: string]>([
  [{ source: { kind: "bodies" } }, "source.bodyIds: expected a non-empty list of body ids"],
  [{ source: { kind: "component", componentId: "a", bodyIds: ["b", "b"] } }, "source.bodyIds: a body is listed twice"],
  [{ source: { kind: "component" } }, 'source.componentId: expected an id of letters, digits, "-" or "_"'],
  [{ placements: [] }, "placements: expected at least one placement"],
  [{ placements: Array.from({ length: 1001 }, () => placements[0]) }, "placements: at most 1000 placements"],
  [
    { placements: [{ translate: [0, 0, 0], rotate: { axis: [0, 0, 0], angle: 1 } }] },
    "placements[0].rotate.axis: expected a non-zero axis",
  ],
])("refuses copies with %j", (fields, refusal) => {
  // The unchanged step has to pass first, or a refusal below could come from the base step.
  expect(refusalOf({})).not.toThrow();
  expect(refusalOf({ source: { kind: "component", componentId: "a" } })).not.toThrow();
  expect(refusalOf(fields)).toThrow(`Invalid project file at features[0].${refusal}`);
});
