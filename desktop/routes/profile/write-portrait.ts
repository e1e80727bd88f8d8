import { type CloudProvider, MAKERS } from '#shared/models/catalog.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { findDownloadedModel } from '../../utils/models/local-models/find-downloaded-model.js';
import type { LocalInference, LocalReader } from '../../utils/models/local-models/local-inference-types.js';
import { requireWrittenText } from '../../utils/models/model-output/require-written-text.js';
import { NoTextError } from '../../utils/models/model-policy/no-text-error.js';
import { readChosenModel } from '../../utils/models/model-policy/provider-settings.js';
import { beginText, orStopped, type TellWords } from '../../utils/models/model-policy/write-text.js';
import { hasApiKey } from '../../utils/models/providers/provider-keys.js';
import { PORTRAIT_PROMPT } from '../../utils/profile/profile-summary/portrait-prompt.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { ProfileRoutesContext } from './profile-routes-context.js';

type PortraitServices = Pick<ProfileRoutesContext, 'settingsManager' | 'writeText' | 'localInference'>;

export type PortraitWriter = CloudProvider | 'local';

const MAX_TOKENS = 4096;

/** Has the model that the user picked write their portrait. */
export function writePortrait(
  services: PortraitServices,
  writer: PortraitWriter,
  packet: string,
  { signal, tellWords }: Pick<ErrandRun, 'signal' | 'tellWords'>,
): Promise<string> {
  const writing =
    writer === 'local'
      ? orStopped(askLocalModel(services, packet, { signal, onText: beginText(tellWords) }), signal)
      : askProvider(services, writer, packet, tellWords);
  return writing.then(requireWrittenText).catch((error) => {
    throw error instanceof NoTextError ? new Refusal(502, error.message) : error;
  });
}

async function askProvider(
  { settingsManager, writeText }: PortraitServices,
  provider: CloudProvider,
  packet: string,
  onText: TellWords | undefined,
): Promise<string> {
  const settings = settingsManager.getSettings();
  if (!hasApiKey(provider, settings)) {
    throw new Refusal(400, `${MAKERS[provider]} API key not configured`);
  }
  const answer = await writeText({
    model: readChosenModel(provider, settings, 'test'),
    system: PORTRAIT_PROMPT,
    prompt: packet,
    maxTokens: MAX_TOKENS,
    route: '/api/profile/identity-summary',
    feature: 'profile-identity-summary',
    onText,
  }).catch((error: unknown) => {
    throw new Refusal(500, errorMessage(error));
  });
  // A line that broke off at the limit would look like the user's own words.
  const whole = answer.isTruncated
    ? answer.text.slice(0, Math.max(0, answer.text.lastIndexOf('\n')))
    : answer.text;
  if (!whole.trim()) throw new Refusal(502, 'The answer was too long and broke off');
  return whole;
}

async function askLocalModel(
  { settingsManager, localInference }: PortraitServices,
  packet: string,
  reader: LocalReader,
): Promise<string> {
  if (!localInference) throw new Refusal(400, 'Local inference not available');
  await loadSomeModel(localInference, settingsManager.getSettings().lumoraLocalBaseModel);
  const prompt = `${PORTRAIT_PROMPT}\n\n${packet}`;
  const text = await localInference.simpleGenerate(prompt, MAX_TOKENS, undefined, reader);
  if (!text?.trim()) throw new Refusal(500, 'Local generation returned empty. Check model is loaded.');
  return text.trim();
}

async function loadSomeModel(localInference: LocalInference, wanted: string): Promise<void> {
  if ((await localInference.getStatus()).loaded) return;
  try {
    const models = await localInference.listModels();
    const model = (wanted && findDownloadedModel(models, wanted)) || models[0];
    if (!model) {
      throw new Refusal(400, 'No local model downloaded. Go to Tools > Local Models to download one.');
    }
    await localInference.loadModel(model.filename);
  } catch (error) {
    if (error instanceof Refusal) throw error;
    throw new Refusal(500, `Failed to load local model: ${errorMessage(error)}`);
  }
  if (!(await localInference.getStatus()).loaded) throw new Refusal(500, 'Failed to load local model.');
}
