import type { RobotReportCollector } from "../../robots/validation-report.ts";

/**
 * The frames that can be referred to where the check stands. Models may lie in each other thousands deep, so each adds
 * its names when it is entered and takes them away again.
 */
export class FrameScope {
  readonly #counts = new Map<string, number>();

  enter(names: Iterable<string>): void {
    for (const name of names) this.#counts.set(name, (this.#counts.get(name) ?? 0) + 1);
  }

  leave(names: Iterable<string>): void {
    for (const name of names) this.#counts.set(name, (this.#counts.get(name) ?? 0) - 1);
  }

  /** `label` is the attribute that refers to a frame. */
  check(reference: string, label: string, path: string, report: RobotReportCollector): void {
    if (reference.includes("::")) {
      if (reference.split("::").includes("")) {
        const message = `${label} has malformed scoped reference '${reference}'`;
        return report.error("invalid_scoped_reference", message, path);
      }
      const message = `${label} scoped reference '${reference}' was not fully resolved by bundled validation`;
      return report.warn("scoped_reference_unchecked", message, path);
    }
    if ((this.#counts.get(reference) ?? 0) > 0) return;
    report.error("unresolved_reference", `${label} references unknown frame or link '${reference}'`, path);
  }
}
