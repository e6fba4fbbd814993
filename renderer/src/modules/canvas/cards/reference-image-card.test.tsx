import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { documentStore } from "#store/document/document-store.ts";

import { ReferenceImageCard } from "./reference-image-card.tsx";

afterEach(cleanup);

it("tells the plane of an image that an agent has put a third of an inch above the ground", () => {
  const image: ReferenceImageFeature = {
    id: "photo",
    name: "Photo",
    kind: "referenceImage",
    suppressed: false,
    plane: { kind: "plane", plane: "XY", offset: 25.4 / 3 },
    center: [0, 0],
    width: 100,
    rotation: 0,
    opacity: 1,
    imageId: "i",
    fileName: "photo.png",
    pixelWidth: 600,
    pixelHeight: 400,
  };
  render(<ReferenceImageCard feature={image} state={documentStore.getState()} className="" fullClassName="" />);
  expect(screen.getByText(/plane/u).textContent).toBe("XY plane, offset 8.467 mm · photo.png (600 × 400 px)");
});
