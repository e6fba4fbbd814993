/*
 * Checks the composer's token functions, the reading and labelling of model catalogs, and the
 * status rows of the agents. Each test feeds plain values to the functions and compares what they
 * return, so none needs a rendered interface or a running agent. The catalog test carries one
 * parsed catalog through the effort and label checks that follow it.
 */
import { expect, it } from "vitest";

import { composerTokenAt, insertToken, matchSessionCommands, matchSkills } from "./composer-tokens.ts";
import { BUILTIN_MODEL_CATALOGS, effortsForModel, parseModelCatalog } from "./model-catalog.ts";
import { contextWindowLabel, effortButtonLabel, modelLabel, pickerLabel, shortVersion } from "./model-labels.ts";
import { harnessStatusRows } from "./provider-status.ts";

// The second row has its caret inside the word: the query stops there, but the end covers the
// whole word. The last two give null because a digit precedes the "$" and because words precede
// the "/".
it.each([
  ["Use $Pri", 8, { kind: "$", query: "pri", start: 4, end: 8 }],
  ["$maker-parts now", 3, { kind: "$", query: "ma", start: 0, end: 12 }],
  ["  /se", 5, { kind: "/", query: "se", start: 2, end: 5 }],
  ["costs 5$ab", 10, null],
  ["then /new", 9, null],
])("finds what is being written in %j", (text, caret, token) => {
  expect(composerTokenAt(text, caret)).toEqual(token);
});

it("completes skills and commands", () => {
  expect(matchSessionCommands("SE").map(({ id }) => id)).toEqual(["settings"]);
  expect(matchSessionCommands("this").map(({ id }) => id)).toEqual(["rename"]);
  expect(matchSessionCommands("")).toHaveLength(4);
  // Each skill matches "parts" in a different way: by the start of its id, inside its id, or by
  // its name alone. The result puts the id that starts with the query first and leaves the other
  // two in their given order.
  const skills = ["fix-parts", "parts", "other"].map((id) => ({ id, name: id === "other" ? "Parts" : "-" }));
  expect(matchSkills("PARTS", skills).map(({ id }) => id)).toEqual(["parts", "fix-parts", "other"]);
  const token = { start: 4, end: 7 };
  expect(insertToken("Use $pa now", token, "$parts")).toEqual({ text: "Use $parts now", caret: 10 });
  expect(insertToken("Use $pa", token, "$parts")).toEqual({ text: "Use $parts ", caret: 11 });
});

it("reads a program's list of models, and keeps its own where that says nothing", () => {
  const { models } = BUILTIN_MODEL_CATALOGS.claude;
  const answer = { kind: "models", models: [], efforts: ["low"], source: "cli" };
  expect(parseModelCatalog("claude", answer)).toEqual({ provider: "claude", models, efforts: ["low"], source: "cli" });
  // The first entry is dropped for its id. The second keeps its id but loses a blank label, a
  // window one above 100 million and an effort in the wrong case, so only the id is left to serve
  // as its label.
  const read = parseModelCatalog("codex", {
    kind: "models",
    source: "cli",
    models: [
      { id: "-x" },
      { id: "large", label: " ", contextWindow: 1e8 + 1, efforts: ["High"] },
      { id: "small", label: "Small (latest)", contextWindow: 1_500_000, efforts: ["low", "max"] },
    ],
  });
  expect(read.models).toEqual([
    { id: "large", label: "large" },
    { id: "small", label: "Small (latest)", contextWindow: 1_500_000, efforts: ["low", "max"] },
  ]);
  expect(effortsForModel(read, "small")).toEqual(["low", "max"]);
  // This model lists no efforts of its own, so the expected ones come from a fallback.
  expect(effortsForModel(read, "large")).toEqual(["low", "medium", "high", "xhigh"]);
  expect(effortButtonLabel(read, { model: "small", effort: "xhigh" })).toBe("Extra high · 1.5M");
  expect(pickerLabel("codex", read, { model: "small", effort: null })).toBe("Codex · Small");
  // "constructor" is a name that every plain object inherits, so a careless lookup by key would
  // return a function here instead of the id.
  expect(modelLabel(read, "constructor")).toBe("constructor");
  // toBe asks for the very same built-in object, not an equal copy.
  expect(parseModelCatalog("opencode", new Error("refused"))).toBe(BUILTIN_MODEL_CATALOGS.opencode);
});

it("writes sizes and versions shortly", () => {
  // 999,500 is rounded within the thousands and gives "1000k"; "M" begins at a full million.
  expect([200_000, 999_500, 1e6, 0].map(contextWindowLabel)).toEqual(["200k", "1000k", "1M", ""]);
  expect(["codex-cli 0.177.3", "2.1.358 (Claude Code)", " dev ", undefined].map(shortVersion)).toEqual([
    "0.177.3",
    "2.1.358",
    "dev",
    null,
  ]);
});

it("says how the agents stand", () => {
  const identity = {
    provider: "claude",
    executableId: "e",
    canonicalExecutableHash: "",
    version: "2.1.358 (Claude Code)",
    adapterVersion: "",
    capabilities: [],
  } as const;
  // The agents are passed with OpenCode first, yet the rows are expected with Claude Code first,
  // so the order doesn't follow the input.
  const rows = harnessStatusRows(
    [
      { state: "missing", provider: "opencode", detail: "" },
      { state: "available", identity },
    ],
    new Map([["claude", { signedIn: true, method: "api key" }]]),
  );
  expect(rows).toMatchObject([
    { name: "Claude Code", available: true, version: "2.1.358", tone: "ok", status: "signed in (api key)", hint: null },
    { name: "OpenCode", available: false, version: null, tone: "off", status: "not installed" },
  ]);
});
