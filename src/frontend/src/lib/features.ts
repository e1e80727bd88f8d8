/**
 * Features of which one half is there and the other is not. Controls that lead to them stay out of sight until whoever
 * completes a feature sets it to true here.
 */
const IS_BUILT = {
  agentCommands: true,
  bios: true,
  classicChat: true,
  /** Answered by `/api/export/claude-code/`: the screen that writes the file with instructions. */
  claudeCodeExport: true,
  /** The sessions of the coding assistant are found by the import of its conversations. */
  codingSessions: true,
  contextProfile: true,
  customNodes: true,
  dailyInsights: true,
  glimmerwork: true,
  imageGeneration: true,
  localModels: true,
  lumoraChat: true,
  mediaLibrary: true,
  /** The screen on which its pages are read and written. */
  notebook: true,
  /** Models sum the profile up and suggest changes of it, and it can be exported. */
  profileGeneration: true,
  /** Answered by `/api/model-policy/` and `/api/settings/background-cloud-consent`: where background work runs. */
  processingDial: true,
  profileScreen: true,
  projectManager: true,
  roundtable: true,
  socialDrafts: true,
  templates: true,
  todos: true,
  /** What people on X say of the user's interests. */
  twitterTrends: true,
};

export type Feature = keyof typeof IS_BUILT;

/** `VITE_SHOW_UNFINISHED=1` in the environment of a build shows all of them, to those who work on them. */
export function isBuilt(feature: Feature): boolean {
  return IS_BUILT[feature] || import.meta.env.VITE_SHOW_UNFINISHED === '1';
}
