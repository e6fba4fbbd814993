/** Why the catalogue gave no answer that can be used, in one sentence for the user. */
export class CatalogueError extends Error {
  override readonly name = "CatalogueError";
  readonly reason: "offline" | "http" | "notFound" | "invalid" | "tooLarge" | "checksum";

  constructor(reason: CatalogueError["reason"], message: string) {
    super(message);
    this.reason = reason;
  }
}
