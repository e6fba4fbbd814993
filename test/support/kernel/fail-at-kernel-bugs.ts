/** Runs before each test file: a mistake in the kernel's own code fails the test that meets it, not just a step. */
import { kernelBugs } from "#kernel/library/report-kernel-bug.ts";

kernelBugs.report = (error) => {
  throw error;
};
