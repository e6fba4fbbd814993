export interface RobotFinding {
  readonly level: "error" | "warning";
  /** In snake case. */
  readonly code: string;
  /** One sentence, with names in single quotes. */
  readonly message: string;
  /** Such as "/robot/joint[@name='elbow']/limit". */
  readonly path: string;
  readonly hint?: string;
}

/** An error is what programs refuse or get wrong, a warning what is allowed but likely to mislead them. */
export interface RobotValidationReport {
  readonly ok: boolean;
  readonly errors: readonly RobotFinding[];
  readonly warnings: readonly RobotFinding[];
}

export class RobotReportCollector {
  readonly #findings: RobotFinding[] = [];
  #errors = 0;

  get hasErrors(): boolean {
    return this.#errors > 0;
  }

  add(level: RobotFinding["level"], code: string, message: string, path: string, hint?: string): void {
    if (level === "error") this.#errors += 1;
    this.#findings.push({ level, code, message, path, ...(hint !== undefined && { hint }) });
  }

  error(code: string, message: string, path: string, hint?: string): void {
    this.add("error", code, message, path, hint);
  }

  warn(code: string, message: string, path: string, hint?: string): void {
    this.add("warning", code, message, path, hint);
  }

  report(): RobotValidationReport {
    const ofLevel = (level: RobotFinding["level"]) => this.#findings.filter((finding) => finding.level === level);
    return { ok: !this.hasErrors, errors: ofLevel("error"), warnings: ofLevel("warning") };
  }
}
