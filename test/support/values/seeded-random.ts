export { seededRandom } from "#foundation/basics/math/seeded-random.ts";
