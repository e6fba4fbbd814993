/*
 * Links the components of an assembly to their evaluated bodies, and finds a component by the text
 * a client gives for it.
 */
import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import { bodiesByComponentRef } from "#foundation/model/assembly/component-bodies.ts";
import { componentKey } from "#foundation/model/assembly/component-ref.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import { ApiError } from "../errors/api-error.ts";

import { isNamed } from "./match-filters.ts";
import type { QueriedModel } from "./queried-model.ts";

/**
 * Does the matching once and returns a lookup, so make one and use it for all components.
 */
export const componentBodies = ({ assembly, items, evaluation, features }: QueriedModel) => {
  const { bodies } = bodiesByComponentRef(assembly, items, evaluation.bodies, features);
  return ({ id }: AssemblyComponent): readonly ResultBody[] => {
    const ids = bodies.get(componentKey(id)) ?? [];
    // Bodies come in the order of the evaluation; a component without any gives an empty list.
    return evaluation.bodies.filter((body) => ids.includes(body.id));
  };
};

export function requireComponent(text: string, { components }: QueriedModel["assembly"]): AssemblyComponent {
  // The first match wins if several components answer to the text.
  const component = components.find((candidate) => isNamed(candidate, text));
  if (component) return component;
  throw new ApiError("notFound", `No component "${text}"`, {
    hint: "assembly.get lists the components with their ids and names.",
    details: { candidates: components.map(({ id, name }) => ({ id, name })) },
  });
}
