export type ParameterUnit = "mm" | "deg" | "";

/** A named value of the document. Where a field has an expression, the number is its last evaluated value. */
export interface Parameter {
  readonly id: string;
  readonly name: string;
  /** Only says how values are written; they are always in document units. */
  readonly unit: ParameterUnit;
  readonly value: number;
  readonly expression?: string;
  readonly min?: number;
  readonly minExpression?: string;
  readonly max?: number;
  readonly maxExpression?: string;
  readonly step?: number;
  readonly stepExpression?: string;
}
