export * from "../../renderer/src/interface/host/bridge-address.ts";
