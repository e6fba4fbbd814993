import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { encodePng } from "#foundation/formats/pictures/encode-png.ts";

import { composeMarkupImage, type Pixels, type Stroke } from "./compose-markup.ts";

const MAX_ATTACHMENTS = 6;

/** A picture that a message names, for the agent to fetch. */
export interface MarkupAttachment {
  readonly id: string;
  readonly label: "Markup";
  readonly mediaType: "image/png";
  /** In Base64. */
  readonly data: string;
  readonly width: number;
  readonly height: number;
  /** How many there are. */
  readonly strokes: number;
  /** An ISO 8601 time. */
  readonly createdAt: string;
}

let attachments: readonly MarkupAttachment[] = [];
let count = 0;

/** The newest ones, the oldest first. */
export const markupAttachments = (): readonly MarkupAttachment[] => attachments;

export async function addMarkupAttachment(background: Pixels, strokes: readonly Stroke[]): Promise<MarkupAttachment> {
  const { rgba, width, height } = composeMarkupImage(background, strokes);
  const data = bytesToBase64(await encodePng(rgba, width, height));
  count += 1;
  const attachment: MarkupAttachment = {
    id: `markup-${count}`,
    label: "Markup",
    mediaType: "image/png",
    data,
    width,
    height,
    strokes: strokes.length,
    createdAt: new Date().toISOString(),
  };
  attachments = [...attachments, attachment].slice(-MAX_ATTACHMENTS);
  return attachment;
}
