import { withoutContext } from '#shared/memory/spoken-text.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { SettingsValues } from '../../settings/settings.js';
import { joinText, readChatMessages } from '../../utils/models/chat/chat-messages.js';
import { isLocalModelId } from '../../utils/models/model-id/model-id.js';
import { requireWrittenText } from '../../utils/models/model-output/require-written-text.js';
import { cloudModelFor, LOCAL_ANY, resolveFor } from '../../utils/models/model-policy/resolve-model.js';
import { hasApiKey } from '../../utils/models/providers/provider-keys.js';
import type { MemoryServices } from '../pipeline-context.js';

const MODEL_FUNCTION = 'threadBrief';
const FEATURE = 'thread-brief';
const LATEST_MESSAGES = 10;
const MAX_MESSAGE_LENGTH = 300;
const MAX_TOKENS = 300;

const PROMPT = `Summarize this conversation thread in exactly 5 structured lines. Be specific, not generic. Keep each line under 40 words.

- GOAL: What is the user trying to accomplish?
- STATE: Where are we now?
- DECISIONS: Key choices made so far
- OPEN: Unresolved questions or blockers
- NEXT: Likely next steps

Conversation:
`;

export type BriefWriterServices = Pick<MemoryServices, 'settingsManager' | 'writeText'>;

/** Has a small model sum up a thread. Answers an empty text when there is nothing to sum up, or no model to do it. */
export function createBriefWriter({ settingsManager, writeText }: BriefWriterServices) {
  return async function writeBrief(messages: unknown[], { isLocal = false } = {}): Promise<string> {
    const excerpt = writeExcerpt(messages);
    const settings = settingsManager.getSettings();
    const model = resolveFor(MODEL_FUNCTION, settings);
    // Who talks with a model on this machine does not expect a provider to read it afterwards.
    const staysHere = isLocal && !isLocalModelId(model);
    if (!excerpt || !(isLocal || hasSmallModel(settings))) return '';
    const { text } = await writeText({
      ...(staysHere
        ? { model: LOCAL_ANY }
        : { functionKey: MODEL_FUNCTION, cloudModel: cloudModelFor(MODEL_FUNCTION, settings) }),
      prompt: PROMPT + excerpt,
      maxTokens: MAX_TOKENS,
      temperature: 0.3,
      feature: FEATURE,
      route: FEATURE,
    });
    return requireWrittenText(text);
  };
}

/** Of the providers, only these two have a model that is cheap enough to run every few turns. */
function hasSmallModel(settings: SettingsValues): boolean {
  return (
    isLocalModelId(resolveFor(MODEL_FUNCTION, settings)) ||
    hasApiKey('openai', settings) ||
    hasApiKey('anthropic', settings)
  );
}

/** Of each message only what was said: a file or a picture above it would fill the few letters that go along. */
function writeExcerpt(messages: unknown[]): string {
  return readChatMessages(messages)
    .filter(({ role }) => role === 'user' || role === 'assistant')
    .slice(-LATEST_MESSAGES)
    .map(({ role, content }) => {
      return `${role}: ${cutText(withoutContext(joinText(content)), MAX_MESSAGE_LENGTH)}`;
    })
    .join('\n');
}
