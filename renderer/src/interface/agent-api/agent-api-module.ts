/*
 * Bundles the handlers and schemas of this folder into one core module and connects project
 * templates to the agent API. The contributions are merged once, when the module is loaded, while
 * the session factory is made in `install`, as it needs the kernel.
 */
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import type { ApiContribution } from "#store/api/api-contribution.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { COMMANDS_API } from "./commands/command-methods.ts";
import { LEASE_API } from "./commands/lease-methods.ts";
import { CORE_CONTRIBUTION } from "./contract/core-contribution.ts";
import { agentAccessCommands } from "./endpoint/agent-access-command.ts";
import { SELECT_API } from "./select-query/select-query.ts";
import { AgentApiSession } from "./session/agent-api-session.ts";
import { TEMPLATE_HOST } from "./session/app-session-host.ts";

/** What this folder adds to the agent API; methods without a handler stand in `SESSION_METHODS`. */
const CONTRIBUTIONS: readonly ApiContribution[] = [CORE_CONTRIBUTION, COMMANDS_API, SELECT_API, LEASE_API];

/**
 * A contribution may leave out any of the three lists, which then counts as empty: `COMMANDS_API`
 * has only `methods`, so it adds nothing to `defs` or `featureKinds`. The merged lists keep the
 * order of `CONTRIBUTIONS`.
 */
export const agentApiModule: CoreModule = {
  id: "agent-api",
  commands: [{ order: COMMAND_GROUP_ORDER.agent, commands: agentAccessCommands }],
  api: {
    methods: CONTRIBUTIONS.flatMap(({ methods = [] }) => methods),
    defs: CONTRIBUTIONS.flatMap(({ defs = [] }) => defs),
    featureKinds: CONTRIBUTIONS.flatMap(({ featureKinds = [] }) => featureKinds),
  },
  install({ kernel }) {
    // Each call opens a new session, but all of them share the document store and the kernel
    // passed to this `install`.
    const openSession = () => new AgentApiSession(documentStore, kernel, TEMPLATE_HOST);
    projectFileStore.getState().setTemplateSession(openSession);
  },
};
