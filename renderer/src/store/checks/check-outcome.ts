import type { Vec3 } from "#foundation/basics/math/vec3.ts";

export interface CheckRange {
  readonly min?: number;
  readonly max?: number;
}

/** Where a check measured or failed, in the coordinates of the model. */
export interface CheckLocation {
  readonly bodyIds: readonly string[];
  readonly faces?: readonly { readonly bodyId: string; readonly faceKey: string }[];
  readonly edges?: readonly { readonly bodyId: string; readonly edgeKey: string }[];
  /** The first end belongs to the first body, the second to the last. */
  readonly segment?: readonly [Vec3, Vec3];
  readonly point?: Vec3;
  readonly label?: string;
}

export interface CheckOutcome {
  readonly status: "pass" | "fail" | "error";
  /** What was measured. */
  readonly value?: number | null;
  /** Empty for counts. */
  readonly unit?: string;
  readonly expected?: CheckRange;
  /** One line. */
  readonly message: string;
  readonly locations?: readonly CheckLocation[];
  /** Whatever else the kind tells programs. */
  readonly details?: Readonly<Record<string, unknown>>;
}

export const checkError = (message: string): CheckOutcome => ({ status: "error", message });
