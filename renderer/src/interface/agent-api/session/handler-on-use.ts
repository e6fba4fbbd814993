import type { ApiHandler } from "./handler-context.ts";

/** A handler whose code loads when a client first calls it: it is large, and few clients do. */
export const handlerOnUse =
  (load: () => Promise<ApiHandler>): ApiHandler =>
  async (context, params, method) =>
    (await load())(context, params, method);
