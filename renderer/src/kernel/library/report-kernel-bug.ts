/** Takes mistakes in the kernel's own code, which the user meets as a step that fails. Tests end at them. */
export const kernelBugs = {
  report(error: Error): void {
    console.error("A fault in the CAD kernel:", error);
  },
};
