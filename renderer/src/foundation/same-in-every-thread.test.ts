import { expect, it } from "vitest";

import { geometryReport } from "./same-in-every-thread.report.ts";

// Stored documents count on the keys: record them anew (vitest -u) only when other ones are meant.
it("computes the recorded geometry in Node", async () => {
  await expect(geometryReport()).toMatchFileSnapshot("./same-in-every-thread.txt");
});
