export { isJointsPanelOpen } from "./joints-panel-slice.ts";
