import type { CoreModule } from "#store/modules/core-module.ts";

export const displayModule: CoreModule = { id: "display" };
