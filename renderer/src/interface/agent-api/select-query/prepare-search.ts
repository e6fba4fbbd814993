/*
 * Turns a query into the bodies to search and filters ready to compare. Names of bodies and steps
 * are resolved and directions parsed before any face or edge is looked at, so a wrong one is
 * refused even when nothing would match.
 */
import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import { ApiError } from "../errors/api-error.ts";

import { componentBodies } from "./component-bodies.ts";
import { parseDirection, type Direction } from "./directions.ts";
import { resolveCreatedBy } from "./match-filters.ts";
import type { QueriedModel } from "./queried-model.ts";
import type { QueryFilters, Range, SelectQuery } from "./query-spec.ts";

/** The filters of a query with all that they name looked up. */
export interface Search extends QueryFilters {
  readonly bodies: readonly ResultBody[];
  readonly types: ReadonlySet<string> | undefined;
  /**
   * Holds radii whichever of `radius` and `diameter` was given; `radius` wins over `diameter`.
   */
  readonly radii: Range | undefined;
  readonly makers: ReadonlySet<string> | undefined;
  readonly along: Direction | undefined;
  readonly across: Direction | undefined;
  readonly facing: Direction | undefined;
  readonly tolerance: number;
}

export function prepareSearch(
  { bodyIds, where = {} }: SelectQuery,
  component: AssemblyComponent | undefined,
  model: QueriedModel,
): Search {
  const { type, diameter, createdBy, toleranceDeg = 1 } = where;
  const direction = (name: "normal" | "parallelTo" | "perpendicularTo"): Direction | undefined => {
    const value = where[name];
    return value === undefined ? undefined : parseDirection(value, `where.${name}`);
  };
  const { bodies } = model.evaluation;
  // The component narrows the list first, so a body id outside it counts as missing below.
  const inComponent = component ? componentBodies(model)(component) : bodies;
  // The spread hands on the filters that need no lookup, such as `area` and `near`.
  return {
    ...where,
    bodies: bodyIds ? namedBodies(bodyIds, inComponent) : inComponent,
    types: type === undefined ? undefined : new Set([type].flat()),
    radii: where.radius ?? (diameter && halved(diameter)),
    makers: createdBy === undefined ? undefined : resolveCreatedBy(createdBy, model.features),
    facing: direction("normal"),
    along: direction("parallelTo"),
    across: direction("perpendicularTo"),
    tolerance: toleranceDeg,
  };
}

/**
 * A missing end stays missing: { min: 10 } becomes { min: 5 }.
 */
const halved = ({ min, max }: Range): Range => ({
  ...(min !== undefined && { min: min / 2 }),
  ...(max !== undefined && { max: max / 2 }),
});

/**
 * The result follows the order of `bodies`, not of `ids`, and an id given twice adds nothing. The
 * first unknown id refuses the query.
 */
function namedBodies(ids: readonly string[], bodies: readonly ResultBody[]): readonly ResultBody[] {
  const missing = ids.find((id) => !bodies.some((body) => body.id === id));
  if (missing === undefined) return bodies.filter(({ id }) => ids.includes(id));
  throw new ApiError("notFound", `No body "${missing}"`, {
    details: { candidates: bodies.map(({ id, name }) => ({ id, name })) },
  });
}
