/** How files name the program that wrote them. */
export const PRODUCER = "VovaroVAD Korvath";
