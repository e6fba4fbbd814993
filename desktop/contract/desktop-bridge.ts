/** The page's side keeps the types; both sides hold to them. */
export type * from "../../renderer/src/interface/host/assistant-bridge.ts";
export type * from "../../renderer/src/interface/host/desktop-bridge.ts";
export type * from "../../renderer/src/interface/host/slicer-bridge.ts";
