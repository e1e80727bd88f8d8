/**
 * How much the server keeps of what a user has typed. Fields that are given the same number as `maxLength` take no more,
 * so that nothing is cut off once it seems to be saved.
 */
export const TEXT_LIMITS = {
  todo: 2000,
  idea: 500,
  taskName: 200,
  taskDescription: 1000,
  ikigaiEntry: 160,
  ikigaiStatement: 400,
};
