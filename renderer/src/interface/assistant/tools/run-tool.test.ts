/*
 * Checks what an agent receives from the tools, using a session that echoes each call together
 * with a picture. The document model and the API module are registered first, because the lookups
 * read the real registry. Failures are expected as text in the result and not as exceptions.
 */
import { beforeAll, expect, it, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { runAssistantTool } from "./run-tool.ts";

/**
 * 4096 base64 characters stand for 4096 / 4 × 3 = 3072 bytes, the number in the expected
 * placeholder.
 */
const PICTURE = { mediaType: "image/png", data: "A".repeat(4096), width: 8 };

/** Answers every call with what was asked and a picture. */
const session = { handle: async (method: string, params: object) => ({ method, params, ...PICTURE }) };

const run = async (name: string, given: unknown) => {
  const { content, isError } = await runAssistantTool({ session }, name, given);
  return {
    kinds: content.map(({ type }) => type),
    texts: content.map((item) => ("text" in item ? item.text : "")),
    isError,
  };
};

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
});

it("hands pictures over as pictures, and keeps them out of the text", async () => {
  const called = await run("orvk_call", { method: "view.render", params: { width: 8 } });
  expect(called.kinds).toEqual(["text", "image"]);
  expect(JSON.parse(called.texts[0] ?? "")).toMatchObject({
    method: "view.render",
    params: { width: 8 },
    data: "<3072 bytes of base64 omitted>",
  });
  const looked = await run("view_render", { width: 8 });
  expect(looked.kinds).toEqual(["image", "text"]);
  // Parameters wrapped in params, as orvk_call takes them, must give the same result as bare ones.
  expect(await run("view_render", { params: { width: 8 } })).toEqual(looked);
});

// With both method and kind the method wins. The context has nothing but a session, so user_pick
// is unsupported. The escaped quotes around bash come from the message being inside JSON.
test.each([
  ["orvk_methods", {}, /^- feature\.create \(command\): /mu],
  ["orvk_methods", { method: "feature.create", kind: "extrude" }, /"method": "feature.create"/u],
  ["orvk_methods", { method: "feature.make" }, /"methodNotFound"[^]*"features.list"/u],
  ["orvk_methods", { def: "constructor" }, /"notFound"/u],
  ["orvk_call", { method: 5 }, /orvk_call needs/u],
  ["bash", { command: "ls" }, /Unknown tool \\"bash\\"[^]*"skills_read"/u],
  ["user_pick", { prompt: "Which?" }, /"unsupported"/u],
])("answers %s with %j", async (name, given, answer) => {
  expect((await run(name, given)).texts.join("\n")).toMatch(answer);
});
