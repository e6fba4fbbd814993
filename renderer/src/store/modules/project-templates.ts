import { duplicateMessage } from "#foundation/basics/registry/keyed-registry.ts";

/** A model to begin a new project with. */
export interface ProjectTemplate {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  /** Models it in an empty document; `call` runs a method of the agent API. */
  build(call: (method: string, params: Readonly<Record<string, unknown>>) => Promise<unknown>): Promise<void>;
}

const registered = new Map<string, { readonly template: ProjectTemplate; readonly module: string }>();

export function registerProjectTemplates(module: string, templates: readonly ProjectTemplate[]): void {
  for (const template of templates) {
    const { id } = template;
    const known = registered.get(id);
    if (known && known.template !== template) {
      throw new Error(duplicateMessage("Project template", id, known.module, module));
    }
    if (!known) registered.set(id, { template, module });
  }
}

/** In order of registration. */
export const listProjectTemplates = (): readonly ProjectTemplate[] =>
  [...registered.values()].map(({ template }) => template);

export function getProjectTemplate(id: string): ProjectTemplate {
  const known = registered.get(id);
  if (!known) throw new Error(`Unknown template "${id}"`);
  return known.template;
}
