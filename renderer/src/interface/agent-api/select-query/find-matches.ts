/*
 * Sends a query to the matcher for the kind it asks for. Faces, edges and bodies share one
 * prepared search; components are matched straight from the filters, without one.
 */
import { requireComponent } from "./component-bodies.ts";
import { matchBodies } from "./match-bodies.ts";
import { matchComponents } from "./match-components.ts";
import { matchEdges } from "./match-edges.ts";
import { matchFaces } from "./match-faces.ts";
import type { Match } from "./match.ts";
import { prepareSearch } from "./prepare-search.ts";
import type { QueriedModel } from "./queried-model.ts";
import type { SelectQuery } from "./query-spec.ts";

/** All that the query's filters let through, body by body; neither sorted nor cut yet. */
export function findMatches(query: SelectQuery, model: QueriedModel): readonly Match[] {
  const { of, where = {} } = query;
  // Looked up before the kinds part ways, so that an unknown component is refused for `components`
  // queries too.
  const component = where.component === undefined ? undefined : requireComponent(where.component, model.assembly);
  if (of === "components") return matchComponents(where, model);
  const search = prepareSearch(query, component, model);
  if (of === "bodies") return matchBodies(search);
  return of === "faces" ? matchFaces(search, model) : matchEdges(search, model);
}
