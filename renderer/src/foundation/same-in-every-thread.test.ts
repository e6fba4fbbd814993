import { expect, it } from "vitest";

import { geometryReport } from "./same-in-every-thread.report.ts";

// Another value here is another value in every stored document that counts on it: record it anew (vitest -u) only when
// that is meant.
it("computes the recorded geometry in Node", async () => {
  await expect(geometryReport()).toMatchFileSnapshot("./same-in-every-thread.txt");
});
