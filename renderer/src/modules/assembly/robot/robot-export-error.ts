interface RobotExportErrorOptions {
  /** What the user can do about it. */
  readonly hint?: string;
  readonly details?: Readonly<Record<string, unknown>>;
}

/** Why an assembly can't become a robot description, in one sentence for the user. */
export class RobotExportError extends Error {
  override readonly name = "RobotExportError";
  readonly options: RobotExportErrorOptions;

  constructor(message: string, options: RobotExportErrorOptions = {}) {
    super(message);
    this.options = options;
  }
}
