/*
 * Gathers what the maker module gives to the core: its commands, API methods, feature kinds, three
 * draft tools and a store slice. It holds no behaviour of its own. Icons, panels and History cards
 * are registered apart from it, in the UI module under the same id.
 */
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { DIAGNOSTIC_METHODS } from "./api/diagnostic-methods.ts";
import { GENERATOR_API_KINDS } from "./api/generator-kinds.ts";
import { GENERATOR_METHODS } from "./api/generator-methods.ts";
import { LIBRARY_METHODS } from "./api/library-methods.ts";
import { STANDARD_PART_API_KINDS } from "./api/standard-part-kinds.ts";
import { THREAD_API_KINDS } from "./api/thread-kinds.ts";
import { THREAD_METHODS } from "./api/thread-methods.ts";
import { MAKER_COMMANDS } from "./commands.ts";
import { generatorDraftTool } from "./generator/tool.ts";
import { makerStoreSlice } from "./maker-slice.ts";
import { screwOnDraftTool } from "./screw-on/tool.ts";
import { threadDraftTool } from "./thread/tool.ts";

/**
 * Merged by spreading, so a kind named in two of these tables would silently take its entry from
 * the later one.
 */
const kinds = { ...THREAD_API_KINDS, ...GENERATOR_API_KINDS, ...STANDARD_PART_API_KINDS };
/**
 * The same holds for method names, which must be unique across the four tables.
 */
const methods = { ...THREAD_METHODS, ...GENERATOR_METHODS, ...DIAGNOSTIC_METHODS, ...LIBRARY_METHODS };

export const makerModule: CoreModule = {
  id: "maker",
  commands: [{ order: COMMAND_GROUP_ORDER.maker, commands: MAKER_COMMANDS }],
  api: {
    methods: [{ order: API_ORDER.methods.maker, methods }],
    featureKinds: [{ order: API_ORDER.featureKinds.maker, kinds }],
  },
  draftTools: [threadDraftTool, generatorDraftTool, screwOnDraftTool],
  storeSlice: makerStoreSlice,
};
