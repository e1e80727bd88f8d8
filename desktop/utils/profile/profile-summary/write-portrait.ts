import { type CloudProvider, MAKERS } from '#shared/models/catalog.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Settings } from '../../../settings/settings.js';
import type { ErrandRun } from '../../jobs/errands/errands.js';
import { findDownloadedModel } from '../../models/local-models/find-downloaded-model.js';
import type { LocalInference, LocalReader } from '../../models/local-models/local-inference-types.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { readChosenModel } from '../../models/model-policy/provider-settings.js';
import { beginText, orStopped, type TellWords } from '../../models/model-policy/write-text.js';
import { hasApiKey } from '../../models/providers/provider-keys.js';
import { Refusal } from '../../system/http/refusal.js';
import { PORTRAIT_PROMPT } from './portrait-prompt.js';

type PortraitServices = Pick<RouteContext, 'writeText' | 'localInference'> & {
  settingsManager: Pick<Settings, 'getSettings'>;
};

export type PortraitWriter = CloudProvider | 'local';

const MAX_TOKENS = 4096;

/** Has the model that the user picked write their portrait. */
export async function writePortrait(
  services: PortraitServices,
  writer: PortraitWriter,
  packet: string,
  { signal, tellWords }: Pick<ErrandRun, 'signal' | 'tellWords'>,
): Promise<string> {
  const text =
    writer === 'local'
      ? await orStopped(askLocalModel(services, packet, { signal, onText: beginText(tellWords) }), signal)
      : await askProvider(services, writer, packet, tellWords);
  return requireWrittenText(text);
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
  const { text, isTruncated } = await writeText({
    model: readChosenModel(provider, settings, 'test'),
    system: PORTRAIT_PROMPT,
    prompt: packet,
    maxTokens: MAX_TOKENS,
    route: '/api/profile/identity-summary',
    feature: 'profile-identity-summary',
    onText,
  });
  if (!isTruncated) return text;
  // A line that broke off at the limit would look like the user's own words.
  const wholeLines = text.slice(0, Math.max(0, text.lastIndexOf('\n')));
  if (!wholeLines.trim()) throw new Error('The answer was too long and broke off');
  return wholeLines;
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
  if (!text?.trim()) throw new Error('Local generation returned empty. Check model is loaded.');
  return text;
}

async function loadSomeModel(localInference: LocalInference, wanted: string): Promise<void> {
  if ((await localInference.getStatus()).loaded) return;
  const fail = (error: unknown) => {
    throw new Error(`Failed to load local model: ${errorMessage(error)}`);
  };
  const models = await localInference.listModels().catch(fail);
  const model = (wanted && findDownloadedModel(models, wanted)) || models[0];
  if (!model) {
    throw new Refusal(400, 'No local model downloaded. Go to Tools > Local Models to download one.');
  }
  await localInference.loadModel(model.filename).catch(fail);
  if (!(await localInference.getStatus()).loaded) throw new Error('Failed to load local model.');
}
