import { cutText } from '../../../src/shared/cut-text.js';
import type { SettingsValues } from '../../settings/settings.js';
import { joinText, readChatMessages } from '../../utils/chat/chat-messages.js';
import { isLocalModelId, resolveModelProvider } from '../../utils/model-id/model-id.js';
import { cloudModelFor, resolveFor } from '../../utils/model-policy/resolve-model.js';
import { redactPIIText } from '../../utils/redaction/redact-pii.js';
import type { TryRoutedLocal } from '../local-generation.js';
import type { MemoryServices } from '../pipeline-context.js';
import { withoutContext } from '../spoken-text.js';

const MODEL_FUNCTION = 'threadBrief';
const FEATURE = 'thread-brief';
const MAX_MESSAGES = 10;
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

export type BriefWriterServices = Pick<
  MemoryServices,
  'debugLog' | 'settingsManager' | 'providers' | 'usageLog' | 'localInference'
> & { tryRoutedLocal?: TryRoutedLocal };

/** Has a small model sum up a thread. Answers an empty text when there is nothing to sum up, or no model to do it. */
export function createBriefWriter(services: BriefWriterServices) {
  const { debugLog, settingsManager, providers, usageLog, localInference, tryRoutedLocal } = services;

  return async function writeBrief(messages: unknown[]): Promise<string> {
    const excerpt = writeExcerpt(messages);
    if (!excerpt) return '';
    const prompt = PROMPT + excerpt;
    const settings = settingsManager.getSettings();
    return (await askLocalModel(prompt, settings)) || (await askCloudModel(prompt, settings));
  };

  async function askLocalModel(prompt: string, settings: SettingsValues): Promise<string | null | undefined> {
    const routed = resolveFor(MODEL_FUNCTION, settings);
    if (!isLocalModelId(routed)) return null;
    return tryRoutedLocal?.({
      routed,
      settings,
      localInference,
      userMessage: prompt,
      maxTokens: MAX_TOKENS,
      usageLog,
      feature: FEATURE,
      debugLog,
      tag: 'ThreadBrief',
    });
  }

  async function askCloudModel(prompt: string, settings: SettingsValues): Promise<string> {
    const model = cloudModelFor(MODEL_FUNCTION, settings);
    const provider = resolveModelProvider(model);
    // Only these two have a model that is cheap enough to run every few turns.
    if ((provider !== 'openai' && provider !== 'anthropic') || !providers.hasKey(provider)) return '';
    const { text, ...call } = await providers.generateOnce({
      model,
      // As in the chat itself, whose text this is.
      prompt: settings.redactPII ? redactPIIText(prompt) : prompt,
      maxTokens: MAX_TOKENS,
      temperature: 0.3,
    });
    void usageLog.recordUsage({ ...call, route: FEATURE, feature: FEATURE });
    return text;
  }
}

/** Of each message only what was said: a file or a picture above it would fill the few letters that go along. */
function writeExcerpt(messages: unknown[]): string {
  return readChatMessages(messages)
    .filter(({ role }) => role === 'user' || role === 'assistant')
    .slice(-MAX_MESSAGES)
    .map(({ role, content }) => {
      return `${role}: ${cutText(withoutContext(joinText(content)), MAX_MESSAGE_LENGTH)}`;
    })
    .join('\n');
}
