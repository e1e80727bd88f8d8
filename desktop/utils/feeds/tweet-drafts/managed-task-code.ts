import draftTweet from './daily-draft/draft-tweet.js?raw';
import pickSeed from './daily-draft/pick-seed.js?raw';
import readMaterial from './daily-draft/read-material.js?raw';
import systemPrompt from './daily-draft/system-prompt.js?raw';
import userMessage from './daily-draft/user-message.js?raw';

const MODULES = [draftTweet, readMaterial, pickSeed, systemPrompt, userMessage];
const PROGRAM = MODULES.map(toScript).join('\n');

/**
 * The program of the scheduled task that has drafts written. It holds nothing of the user's, but asks the application's
 * API for all that at each run. Tasks are single scripts, so its modules are put into one.
 */
export const MANAGED_TASK_CODE = `${PROGRAM}\nawait draftTweet();\n`;

/** Writes one draft for a user who waits for it, whether or not they come by themselves. */
export const DRAFT_NOW_CODE = `${PROGRAM}\nawait draftTweet({ isAskedFor: true });\n`;

function toScript(module: string): string {
  return module.replaceAll(/^import [^;]+;\s+/gm, '').replaceAll(/^export /gm, '');
}
