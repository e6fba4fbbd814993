export const AXES = ["x", "y"] as const;
