/*
 * Turns search words and facet filters into a request to the catalogue's service, and the JSON
 * that comes back into typed parts. A search bounds its paging and drops blank terms before it
 * asks; a single part is fetched by its id. Both go through requestJson and hand what arrives to
 * parseCataloguePart, so a record that does not parse never reaches the caller.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import { CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";

import { CatalogueError } from "./catalogue-error.ts";
import { isPartId, parseCataloguePart, type CataloguePart } from "./parse-part.ts";
import { requestJson } from "./request.ts";

export const NOTHING_TO_SEARCH = "Type what you are looking for (e.g. “608zz”, “M3 12”).";
export const FACETS = ["tag", "category", "family", "standard"] as const;

export type CatalogueQuery = { readonly [Facet in (typeof FACETS)[number]]?: readonly string[] } & {
  readonly q?: string;
  readonly page?: number;
  readonly pageSize?: number;
};

export interface CatalogueSearchResult {
  readonly total: number;
  readonly page: number;
  readonly pageSize: number;
  readonly hasNextPage: boolean;
  readonly items: readonly CataloguePart[];
}

export async function searchCatalogue(query: CatalogueQuery, cancel?: AbortSignal): Promise<CatalogueSearchResult> {
  // Fractions are cut before the lower bound: 2.9 asks for page 2, while 0 and -3 ask for page 1.
  const page = Math.max(1, Math.trunc(query.page ?? 1));
  const pageSize = clamp(Math.trunc(query.pageSize ?? 12), 1, 50);
  // Two values of one facet give two pairs of the same name, which URLSearchParams keeps as
  // repeated parameters.
  const terms = [
    ["q", (query.q ?? "").trim().slice(0, 200)],
    ...FACETS.flatMap((facet) => (query[facet] ?? []).map((value) => [facet, value.trim().slice(0, 120)])),
  ].filter(([, value]) => value !== "");
  if (terms.length === 0) throw new CatalogueError("invalid", NOTHING_TO_SEARCH);

  const parameters = new URLSearchParams([["page", String(page)], ["pageSize", String(pageSize)], ...terms]);
  const json = await requestJson(`/v1/parts?${parameters.toString()}`, cancel);
  const answer = fieldsOf(json);
  // A record that does not parse is left out instead of failing the whole search.
  const items = Array.isArray(answer.items) ? answer.items.flatMap((item) => parseCataloguePart(item) ?? []) : [];
  return {
    total: isFiniteNumber(answer.total) ? answer.total : items.length,
    page: isFiniteNumber(answer.page) ? answer.page : page,
    pageSize: isFiniteNumber(answer.pageSize) ? answer.pageSize : pageSize,
    hasNextPage: answer.hasNextPage === true,
    items,
  };
}

export async function fetchCataloguePart(id: string): Promise<CataloguePart> {
  // The id goes into the path unescaped, so it is tested before the request is built.
  if (!isPartId(id)) throw new CatalogueError("invalid", `Not a part id: ${id}`);
  const part = parseCataloguePart(
    await requestJson(`/v1/parts/${id}`, undefined, `${CATALOGUE_DOMAIN} has no part “${id}”.`),
  );
  if (part) return part;
  throw new CatalogueError("invalid", `The record of “${id}” is not usable.`);
}
