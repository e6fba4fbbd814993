/*
 * Renders the history card for each kind of source and compares its whole sentence, including
 * singular and plural.
 */
import { cleanup, render } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import type { ProjectEdgesFeature } from "#foundation/model/feature-kinds/modeling/project-edges.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { documentStore } from "#store/document/document-store.ts";

import { ProjectEdgesCard } from "./project-edges-card.tsx";

/**
 * The card only counts its edges and faces, so one of each is enough and the rows repeat them.
 */
const edge: EdgeRef = {
  bodyId: "a",
  key: "e",
  signature: { curve: "line", midpoint: [0, 0, 0], length: 1, direction: [1, 0, 0] },
};
const face: FaceRef = {
  bodyId: "a",
  key: "f",
  signature: { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
};

// Takes the rendered card away after each row.
afterEach(cleanup);

// Both counts appear with one and with several. A sketch with `curves` is counted by them, and one
// without is named as a whole.
it.each<[ProjectEdgesFeature["source"], readonly FaceRef[], string]>([
  [{ kind: "edges", edges: [edge] }, [face, face, face], "Projects 1 edge onto 3 faces, splitting them"],
  [{ kind: "edges", edges: [edge, edge] }, [face], "Projects 2 edges onto 1 face, splitting them"],
  [{ kind: "sketch", featureId: "s", curves: ["l"] }, [face], "Projects 1 sketch curve onto 1 face, splitting them"],
  [{ kind: "sketch", featureId: "s" }, [face], "Projects a sketch onto 1 face, splitting them"],
])("tells what is projected: %#", (source, faces, text) => {
  const feature = { id: "p", name: "Project 1", kind: "projectEdges", suppressed: false, source, faces } as const;
  const { container } = render(
    <ProjectEdgesCard feature={feature} state={documentStore.getState()} className="row" fullClassName="wide" />,
  );
  // The card is found by the class that it was given, which also checks that `className` arrives.
  expect(container.querySelector(".row")?.textContent).toBe(text);
});
