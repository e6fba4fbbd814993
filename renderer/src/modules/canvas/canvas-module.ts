import type { CoreModule } from "#store/modules/core-module.ts";

export const canvasModule: CoreModule = { id: "canvas" };
