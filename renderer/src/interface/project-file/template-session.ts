/** Runs methods of the agent API on this window's document, until it is disposed of. */
export interface TemplateSession {
  handle(method: string, params: Readonly<Record<string, unknown>>): Promise<unknown>;
  dispose(): void;
}
export type OpenTemplateSession = () => TemplateSession;
