/*
 * Lets an agent fetch, by its id, a markup picture that a message names. The method only reads the
 * list that markup-attachments.ts keeps, and that list holds no more than the newest six, so an
 * older id ends in the same error as an unknown one.
 */
import { nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { markupAttachments } from "./markup-attachments.ts";

export const ATTACHMENT_METHOD: ApiMethod = {
  spec: {
    kind: "query",
    capability: "document.read",
    summary:
      'An attachment of the user’s message (Quick Edit): the markup image — their view with the strokes they drew (red-orange) — as a PNG you can look at (through orvk_call it arrives as an image). The message names the id ("markup-1"); the references it names are the faces/edges/bodies they selected.',
    params: objectSchema({ id: nonEmptyStringSchema }, ["id"]),
    result: '{id, label, mediaType: "image/png", data (base64), width, height, strokes, createdAt}',
  },
  handler(_context, { id }) {
    const attachments = markupAttachments();
    const found = attachments.find((attachment) => attachment.id === id);
    if (found) return { ...found };
    // The error lists the ids that are still there, so that the agent can correct a wrong one by
    // itself.
    throw new ApiError("notFound", `No attachment "${String(id)}"`, {
      hint: "Attachments exist only in the app, for the message that names them.",
      details: { candidates: attachments.map((attachment) => attachment.id) },
    });
  },
};
