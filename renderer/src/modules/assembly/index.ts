export { jointToolStore } from "./joint-tool-store.ts";
export { isJointsPanelOpen } from "./joints-panel-slice.ts";
