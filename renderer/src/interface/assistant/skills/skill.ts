export type SkillScope = "built-in" | "project";

/** Tells an agent how one kind of job is done. */
export interface Skill {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly version: number;
  readonly scope: SkillScope;
  readonly tags: readonly string[];
  /** Markdown. */
  readonly body: string;
  /** The whole file, as it is stored and edited. */
  readonly text: string;
}
