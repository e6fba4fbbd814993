/*
 * Checks how the image card words the plane and its offset, using a number with endless decimals.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { referenceImageOf } from "#test/support/values/reference-images.ts";

import { ReferenceImageCard } from "./reference-image-card.tsx";

afterEach(cleanup);

it("tells the plane of an image that an agent has put a third of an inch above the ground", () => {
  // 25.4 / 3 is 8.4666…, which the card must round to 8.467 instead of printing in full.
  const image = referenceImageOf("photo", { plane: { kind: "plane", plane: "XY", offset: 25.4 / 3 } });
  render(<ReferenceImageCard feature={image} state={documentStore.getState()} className="" fullClassName="" />);
  expect(screen.getByText(/plane/u).textContent).toBe("XY plane, offset 8.467 mm · photo.png (600 × 400 px)");
});
