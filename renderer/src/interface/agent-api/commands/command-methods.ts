/*
 * Answers three queries about the UI's commands: which ones suit a selection, which ones match a
 * search, and which ones exist. The first two evaluate commands against a document state from
 * `commandState`, which can carry a selection named by the client, and do so as lease holder. The
 * plain list evaluates nothing and needs neither. All three shape their entries with
 * `commandEntry`, which adds the equivalent agent method, and `COMMANDS_API` ties each handler to
 * its schema.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import type { ApiContribution } from "#store/api/api-contribution.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { commandList } from "#store/commands/command-registry.ts";
import { searchCommands } from "#store/commands/command-search.ts";
import type { CommandGroup } from "#store/commands/command.ts";
import type { ListedCommand } from "#store/commands/listed-command.ts";
import { selectionColumnCommands } from "#store/commands/selection-column.ts";
import { classifyUiState } from "#store/commands/ui-state.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { runAsLeaseHolder } from "#store/edit-lease.ts";

import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

import { apiEquivalentFor } from "./command-equivalents.ts";
import { commandState } from "./command-state.ts";

/**
 * The values the schema of `commands.list` accepts for `group`. The compiler rejects a wrong name
 * here but does not notice a missing one, so a new group that agents should filter by has to be
 * added by hand.
 */
const GROUPS: readonly CommandGroup[] = [
  "sketch",
  "add",
  "transform",
  "tools",
  "construct",
  "modes",
  "edit",
  "view",
  "display",
  "file",
];

/**
 * Stands both in the schema as the announced default and in `search` as the fallback, so the two
 * can't drift apart.
 */
const DEFAULT_LIMIT = 10;

const selectionSchema: JsonSchema = {
  type: "array",
  items: defRef("SelectionItem"),
  description:
    'Evaluate for this selection instead of the user\'s current one (the user\'s selection is not changed). Items as in selection.set: {kind: "face", bodyId, faceKey}, {kind: "edge", bodyId, edgeKey}, {kind: "body", bodyId}, {kind: "sketchProfile", featureId, regionKey?}, {kind: "feature", featureId}.',
};

/**
 * `api` comes after `extra`, so a caller's extra fields can't replace it. It is null when no
 * equivalent is found. A missing shortcut is left out of the entry.
 */
const commandEntry = <Extra extends object>({ id, label, group, shortcut }: ListedCommand, extra: Extra) => ({
  id,
  label,
  group,
  ...(shortcut !== undefined && { shortcut }),
  ...extra,
  api: apiEquivalentFor(id),
});

/** In the order of the toolbar. */
function suggestedCommands(state: DocumentState): readonly ListedCommand[] {
  // Describes a window at rest: no mode, no active tool, no sidebar, no lock. Only the selection
  // comes from the state, so what the user has open at the moment does not alter the suggestions.
  const uiState = classifyUiState({
    homeOpen: false,
    mode: null,
    modeHides: [],
    modeIsWorkspace: false,
    toolActive: false,
    selectionCount: state.selection.length,
    selectionKinds: state.selection.map(({ kind }) => kind),
    projectSidebar: false,
    agentLock: null,
  });
  return selectionColumnCommands(state, uiState);
}

// The client asks what it could do itself, so its own lease does not count against it.

const suggest = (context: ApiHandlerContext, params: ApiParams) =>
  runAsLeaseHolder(() => {
    // Read inside the callback, like the availability below, so that everything evaluated for the
    // client runs as lease holder.
    const state = commandState(context, params);
    const commands = suggestedCommands(state).map((command) => {
      // Availability is computed for the state with the client's selection. A command that says
      // nothing about its rank counts as not recommended, with priority 0.
      const { recommended = false, priority = 0 } = command.availability(state);
      return commandEntry(command, { recommended, priority });
    });
    return { selection: state.selection, commands };
  });

const search = (context: ApiHandlerContext, params: ApiParams) =>
  runAsLeaseHolder(() => {
    const found = searchCommands(String(params.query), commandState(context, params));
    const limit = isFiniteNumber(params.limit) ? params.limit : DEFAULT_LIMIT;
    const results = found
      .slice(0, limit)
      .map(({ command, enabled, reason }) =>
        commandEntry(command, { enabled, ...(reason !== undefined && { reason }) }),
      );
    // `total` counts the matches before the cut, so a client can tell that there are more: with a
    // limit of 2 and 30 matches it gets 2 results and a total of 30.
    return { results, total: found.length };
  });

/**
 * Needs no document state, as it does not ask whether commands are enabled. Without a group every
 * registered command is returned, and `total` is always the length of the list.
 */
function list(_context: ApiHandlerContext, { group }: ApiParams) {
  const commands = commandList
    .filter((command) => group === undefined || command.group === group)
    .map((command) => commandEntry(command, { keywords: command.keywords ?? [] }));
  return { commands, total: commands.length };
}

export const COMMANDS_API: ApiContribution = {
  methods: [
    {
      order: API_ORDER.methods.commands,
      methods: {
        "commands.adaptive": {
          spec: {
            kind: "query",
            capability: "document.read",
            summary:
              "What the adaptive toolbar offers for a selection (the user's current one, or `selection`): the commands in toolbar order, recommended first, each with its agent-API equivalent (`api`: {method, kind?, note?}, null for view commands).",
            params: objectSchema({ selection: selectionSchema }),
            result:
              "{selection: [SelectionItem], commands: [{id, label, group, shortcut?, recommended, priority, api}]}",
          },
          handler: suggest,
        },
        "commands.search": {
          spec: {
            kind: "query",
            capability: "document.read",
            summary:
              "The command search as the app runs it (fuzzy over names and keywords, filtered to the selection's actions when something is selected): matches with `enabled`, the disabled `reason`, and the agent-API equivalent (`api`).",
            params: objectSchema(
              {
                query: nonEmptyStringSchema,
                selection: selectionSchema,
                limit: { type: "integer", minimum: 1, maximum: 50, default: DEFAULT_LIMIT },
              },
              ["query"],
            ),
            result: "{results: [{id, label, group, shortcut?, enabled, reason?, api}], total}",
          },
          handler: search,
        },
        "commands.list": {
          spec: {
            kind: "query",
            capability: "document.read",
            summary:
              "Every UI command (id, label, group, shortcut, keywords) with its agent-API equivalent (`api`); `group` filters.",
            params: objectSchema({ group: { enum: GROUPS } }),
            result: "{commands: [{id, label, group, shortcut?, keywords, api}], total}",
          },
          handler: list,
        },
      },
    },
  ],
};
