/** Where an imported body, mesh or part came from. */
export interface Provenance {
  /** "file": read from the file or its catalogue; "user": entered by a person or an agent. */
  readonly origin: "file" | "user";
  readonly title?: string;
  readonly author?: string;
  readonly sourceUrl?: string;
  readonly license?: string;
  readonly spdx?: string;
  readonly catalog?: string;
  readonly partId?: string;
  readonly sha256?: string;
}
