/*
 * Turns a chat with the assistant into a guided interview when a wizard node is connected to it,
 * and brings the profile nodes up to date afterwards. The check runs before a request and decides
 * whether the prompt goes in front of the history. The refresh runs once the answer has been dealt
 * with, and looks through its turns for the tool call that writes the profile.
 */
import { getJson } from '#lib/server/api.js';
import type { ProcessedTurn } from '#shared/chat/chat-reply.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { errorMessage, isRecord } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { collectConnectedNodeIds } from '../../history/connected-nodes.js';

/**
 * The tool name profile-guided-apply is also what refreshProfileNodes looks for, so the two must
 * change together.
 */
export const PROFILE_WIZARD_PROMPT = [
  'You are the Profile Wizard conducting a guided interview.',
  'Strict mode during interview:',
  '- Ask one concise question at a time, with no commentary or summaries between questions.',
  '- Optionally call `memory-search` for 2 or 3 short supporting snippets.',
  '- Then call `profile-guided-apply` with {answers:[{id,text}]}, using the canonical ids name, profession, primary_focus, values, working_notes, comm_examples, domains, tools, workflows, tools_notes.',
  '- Write list text for values, domains, tools, workflows and examples without commas (use semicolons, pipes or line breaks instead), and do not split items that contain commas.',
  '- Prefer short follow-ups.',
  '- After the Quick Check-in and Interaction Preferences and a successful `profile-checkin`, give one compact summary of what was captured and suggested next steps.',
  '- Keep messages brief and emit no JSON except through function calls.',
].join('\n');

/** Whether a node of the chain makes the conversation an interview for the user's profile. */
export function isProfileInterview(canvas: CanvasOps, inputNodeId: string): boolean {
  // A missing node or label becomes the text "undefined", which does not match.
  return collectConnectedNodeIds(canvas, inputNodeId).some((id) =>
    String(canvas.getNode(id)?.data.label).toLowerCase().includes('profile wizard'),
  );
}

/** Shows the profile anew that the interview has changed. */
export async function refreshProfileNodes(canvas: CanvasOps, turns: ProcessedTurn[]): Promise<void> {
  // The two shapes of a tool call keep the name in different fields. The name alone counts here,
  // not how the call ended.
  const isChanged = turns.some(
    (turn) =>
      turn.type === 'toolCall' && ('name' in turn ? turn.name : turn.toolName) === 'profile-guided-apply',
  );
  if (!isChanged) return;
  try {
    // The second route is asked when the first one fails, for instance with a 404.
    const { kestrelbAY_profile: profile } = await getJson<ProfileDocument>('/api/profile').catch(() =>
      getJson<ProfileDocument>('/api/export-profile'),
    );
    if (!isRecord(profile)) throw new Error('There is no profile yet');
    const fields = { profile, status: 'loaded', lastUpdated: new Date().toISOString() };
    // The nodes are read after the request, so one that was added meanwhile is filled too.
    for (const { id, type } of canvas.getNodes()) {
      if (type === 'profileContext') canvas.updateNodeData(id, fields);
    }
  } catch (error) {
    // An error thrown from here would reach the catch of submitWholeAnswer, which would mark a
    // delivered answer as failed.
    console.warn(`[NodeCanvas] The profile nodes were not refreshed: ${errorMessage(error)}`);
  }
}
