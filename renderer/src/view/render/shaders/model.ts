import { INPUT } from "../graphics/vertex-feed.ts";

/** For vertex shaders of meshes that may be moved. */
export const MODEL_VERTEX = `
layout(location = ${INPUT.position}) in vec3 aPosition;
layout(location = ${INPUT.model}) in mat4 aModel;
uniform mat4 uViewProj;
`;
