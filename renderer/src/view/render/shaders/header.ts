/** Medium precision would place the section plane a tenth of a millimetre off on phones and tablets. */
export const HEADER = `#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
`;
