/** A stored check of the document; its kind need not be one that this program knows. */
export interface CheckRecord {
  readonly id: string;
  readonly kind: string;
  readonly name?: string;
  readonly params: Readonly<Record<string, unknown>>;
  /** Absent means enabled. */
  readonly enabled?: boolean;
}
