import type { ApiContribution } from "#store/api/api-contribution.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

/** What this folder adds to the agent API; methods without a handler stand in `SESSION_METHODS`. */
const CONTRIBUTIONS: readonly ApiContribution[] = [];

export const agentApiModule: CoreModule = {
  id: "agent-api",
  api: {
    methods: CONTRIBUTIONS.flatMap(({ methods = [] }) => methods),
    defs: CONTRIBUTIONS.flatMap(({ defs = [] }) => defs),
    featureKinds: CONTRIBUTIONS.flatMap(({ featureKinds = [] }) => featureKinds),
  },
};
