import { expect, it } from "vitest";

import { geometryReport } from "./report.ts";

// Stored documents count on the keys: record them anew (vitest -u) only when other ones are meant.
it("computes the recorded geometry in Node", async () => {
  await expect(geometryReport()).toMatchFileSnapshot("./report.txt");
});
