/*
 * Checks what a client reads when requests or exports go wrong. The first table sends raw texts
 * through `handleJsonRpcText` to a real session, while the other two call the error makers
 * directly with messages and errors like those of the kernel. Expected objects are partial, so a
 * row names just the fields that matter to it.
 */
import { beforeAll, expect, it, test } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { KernelTimeoutError } from "#kernel/client/kernel-timeout-error.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { exportFailureError, featureFailedHint } from "./error-makers.ts";
import { handleJsonRpcText } from "./json-rpc.ts";

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
});

const hello = { jsonrpc: "2.0", method: "document.get" };
/**
 * A batch, a wrong version and a method that is no string are all refused with this same error.
 */
const unclear = { code: -32600, data: { code: "invalidRequest" } };

// A row with null stands for a notification: it gets no answer even when its method does not
// exist. An id that is null, in contrast, is answered. The first row begins with a byte order
// mark, which must not spoil the parsing.
test.each<[string, object | null]>([
  [`\uFEFF${JSON.stringify({ ...hello, id: 7 })}`, { jsonrpc: "2.0", id: 7, result: { projectName: "Bracket" } }],
  [JSON.stringify({ ...hello, id: null }), { id: null, result: {} }],
  [JSON.stringify(hello), null],
  [JSON.stringify({ ...hello, method: "nothing.here" }), null],
  [
    JSON.stringify({ ...hello, method: "transaction.preview", id: "a" }),
    {
      id: "a",
      error: { code: -32012, message: "No transaction is open", data: { hint: "Call transaction.begin first." } },
    },
  ],
  ["{", { id: null, error: { code: -32700, message: "Parse error", data: { code: "invalidRequest" } } }],
  [JSON.stringify([{ ...hello, id: 1 }]), { id: null, error: unclear }],
  [JSON.stringify({ ...hello, jsonrpc: "1.0", id: 7 }), { id: 7, error: unclear }],
  [JSON.stringify({ jsonrpc: "2.0", method: 5 }), { id: null, error: unclear }],
])("answers %s", async (text, expected) => {
  const { session } = new ApiClient(await openDocument([]));
  // Wrapped in an object because `toMatchObject` does not take null as the received value.
  expect({ response: await handleJsonRpcText(session, text) }).toMatchObject({ response: expected });
});

// Some messages fit several patterns, so these rows also fix the order of the hints: the second
// one mentions a fillet, but must get the hint on corners.
it.each([
  ["Missing reference: the edge of a fillet", "re-list faces/edges"],
  ["Fillet failed: the surface is smooth, so there is no corner to round", "meet at an angle"],
  ["The fillet radius must be at least 0.1 mm", "smaller radius"],
  ["Shell failed", "thinner wall"],
  ["The distance is too small", "minimum 0.1 mm"],
  ["Nothing to cut", 'operation "new"'],
  ["Out of luck", "Check the parameters"],
])("hints at what helps against %j", (message, hint) => expect(featureFailedHint(message)).toContain(hint));

// The first failure has a line break, which `featureError` must keep; the last is a plain string
// instead of an Error.
it.each([
  [
    new Error("Cannot export: Fillet 1\nMissing reference"),
    { code: "featureFailed", details: { featureError: "Fillet 1\nMissing reference" } },
  ],
  [
    new KernelTimeoutError("STEP export", 1500),
    { code: "kernelTimeout", details: { budgetMs: 1500, committed: false } },
  ],
  [new Error("Nothing to export"), { code: "invalidParams", message: "There are no bodies to export" }],
  [
    new Error('"Case" would be damaged in a STEP file. Export a mesh'),
    { code: "featureFailed", message: 'STEP export failed: "Case" would be damaged in a STEP file. Export a mesh' },
  ],
  ["No memory", { code: "internal", message: "STEP export failed: No memory" }],
])("tells why an export failed with %s", (failure, told) =>
  expect(exportFailureError("STEP export", failure)).toMatchObject(told),
);
