/**
 * Features of which one half is there and the other is not. Controls that lead to them stay out of sight until whoever
 * completes a feature sets it to true here.
 */
const IS_BUILT = {
  agentCommands: true,
  classicChat: false,
  contextProfile: true,
  customNodes: false,
  /** Answered by `/api/daily-insights/history`: the identity screen lists them. */
  dailyInsights: false,
  glimmerwork: false,
  imageGeneration: false,
  localModels: false,
  lumoraChat: true,
  mediaLibrary: false,
  /** Models sum the profile up and suggest changes of it, and it can be exported. */
  profileGeneration: true,
  profileScreen: true,
  projectManager: false,
  roundtable: true,
  /** Keeps the web pages that are read as sources: until then the studio has them read by another route. */
  socialDrafts: false,
  templates: false,
  todos: true,
};

export type Feature = keyof typeof IS_BUILT;

/** `VITE_SHOW_UNFINISHED=1` in the environment of a build shows all of them, to those who work on them. */
export function isBuilt(feature: Feature): boolean {
  return IS_BUILT[feature] || import.meta.env.VITE_SHOW_UNFINISHED === '1';
}
