/*
 * Checks the numbers that scoreCommand gives and the order in which searchCommands lists its
 * results. The scores are exact, so a changed bonus or penalty shows up here first. The list tests
 * register their own commands once for the whole file and filter the results by the "search."
 * prefix, because the registry is shared.
 */
import { beforeAll, expect, it, test } from "vitest";

import { documentStore } from "#store/document/document-store.ts";

import { registerCommands } from "./command-registry.ts";
import { scoreCommand, searchCommands, type CommandSearchResult } from "./command-search.ts";
import { ENABLED, type Command } from "./command.ts";

// A label match adds 1: "new" is a prefix of ten characters of text, so 4000 + 100 - 10 + 1 =
// 4091.
test.each([
  ["new sketch", 5001],
  ["new", 4091],
  ["sketch", 3081],
  ["ns", 2099],
  ["nsk", 2099],
  ["n.s", 2099],
  ["sktch", 1080.33],
  ["x", null],
  ["hctekswen", null],
])('finds "New Sketch" by "%s" with %s', (query, score) => {
  // Null passes through unrounded. "sktch" spans six characters from index 4, so 500 / 6 - 4 has
  // endless decimals.
  const found = scoreCommand(query, { label: "New Sketch" });
  expect(found && Math.round(found * 100) / 100).toBe(score);
});

// The exact keyword "pad" is capped at 4099 and then loses 50, which gives 4049 and beats the 4043
// of "padding".
test.each([
  ["e", { label: "Extrude", shortcut: "E" }, 4990],
  ["pad", { label: "Extrude", keywords: ["pad", "padding"] }, 4049],
  // "mi" can only be "Mirror", so that the first two of the four words are skipped.
  ["mim", { label: "Move, Align, Mirror, Measure" }, 2100 - 20 - 4 + 1],
  // Before those that have a word among their keywords only.
  ["stl export", { label: "Export STL…" }, 2001],
  ["push pull", { label: "Offset Face", keywords: ["pull", "push"] }, 2000],
  ["push body", { label: "Offset Face", keywords: ["pull", "push"] }, null],
])("scores %s for %j", (query, command, score) => {
  expect(scoreCommand(query, command)).toBe(score);
});

/**
 * "far" matches "zyg" only by its initials, at 2098; "on" scores 4081, less than the 4091 of the
 * disabled "off".
 */
const COMMANDS: readonly (readonly [id: string, label: string, enabled?: boolean])[] = [
  ["off", "Zygote Off", false],
  ["spread", "Zyg Rounded Tool Extra", false],
  ["on", "Zygote On and Longer"],
  ["exact", "Zyg"],
  ["word", "Old Zygote"],
  ["far", "Zero Yellow Grids", false],
];
/** Other tests may have registered modules as well. */
const own = (results: readonly CommandSearchResult[]): readonly string[] =>
  results.flatMap(({ command }) => (command.id.startsWith("search.") ? [command.id.slice("search.".length)] : []));

beforeAll(() => {
  const commands = COMMANDS.map(([id, label, enabled = true]): Command => ({
    id: `search.${id}`,
    label,
    group: "view",
    availability: () => (enabled ? ENABLED : { enabled, reason: "Not now." }),
    run: () => {},
  }));
  registerCommands(1, commands, "search");
});

it("lists better kinds of matches first, then what can run, then by score", () => {
  const state = { ...documentStore.getState(), selection: [] };
  const results = searchCommands(" ZYG ", state);
  expect(own(results)).toEqual(["exact", "on", "off", "spread", "word", "far"]);
  expect(results.find(({ command }) => command.id === "search.off")).toMatchObject({
    enabled: false,
    reason: "Not now.",
  });
  // With a selection only good matches are worth to be shown disabled.
  const selecting = { ...state, selection: [{ kind: "body", bodyId: "a" }] } as const;
  // "far" is disabled and below 2950, so it drops out; "off" and "spread" are disabled too but
  // match as prefixes.
  expect(own(searchCommands("zyg", selecting))).toEqual(["exact", "on", "off", "spread", "word"]);
});

it("lists the recently used commands first when nothing is asked for", () => {
  // "search.gone" is not registered and must be passed over without leaving a gap.
  const recentCommandIds = ["search.word", "search.gone", "search.off"];
  const results = searchCommands("  ", { ...documentStore.getState(), recentCommandIds });
  expect(own(results)).toEqual(["word", "off", "spread", "on", "exact", "far"]);
  expect(results.every(({ score }) => score === 0)).toBe(true);
});
