import type { RouteContext } from '#desktop/server/route-context.js';
import type { Settings } from '#desktop/settings/settings.js';
import type { LocalLoadEvent } from '#shared/graph/roundtable-run.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import {
  type ChatMessage,
  joinSystemTexts,
  joinText,
  withoutSystemMessages,
} from '../../../models/chat/chat-messages.js';
import type {
  DownloadedModel,
  LocalInference,
  LocalReader,
} from '../../../models/local-models/local-inference-types.js';
import type { ParticipantKey } from '../participants.js';
import { buildLocalRoundtablePreamble } from './roundtable-preamble.js';

export type LocalParticipantServices = Pick<RouteContext, 'debugLog'> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  localInference?: Pick<LocalInference, 'getStatus' | 'listModels' | 'loadModel' | 'simpleGenerate'>;
};

export type LocalParticipantOutcome =
  /** The text is empty when the engine produced none. */
  { ok: true; modelName: string; text: string } | { ok: false; modelName: string; error: string };

type OnLoad = (event: LocalLoadEvent) => void;

export type LocalParticipantReader = LocalReader & { onLoad?: OnLoad };

const NO_NAME = 'local';
const MAX_TOKENS = 2000;

/** Stops the turn, and names the model that it was about. */
class TurnFailure extends Error {
  constructor(
    message: string,
    readonly modelName = NO_NAME,
  ) {
    super(message);
  }
}

/** The model on this computer takes part without a chat route: one text, no tools. */
export function createLocalParticipant({
  localInference: engine,
  settingsManager,
  debugLog,
}: LocalParticipantServices) {
  /** The engine holds one model, so runs that find none wait for the same load. */
  let loading: Promise<unknown> | undefined;

  /** A failure comes as an outcome; this never rejects. */
  return async function runLocalParticipant(
    messages: ChatMessage[],
    participants: ReadonlySet<ParticipantKey>,
    { onLoad, ...reader }: LocalParticipantReader = {},
  ): Promise<LocalParticipantOutcome> {
    try {
      if (!engine) throw new TurnFailure('Local inference unavailable');
      const modelName = await findLoadedModel(engine, (event) => {
        try {
          onLoad?.(event);
        } catch {
          // The model can answer also where nobody hears that it was loaded.
        }
      });
      const preamble = buildLocalRoundtablePreamble(modelName, participants);
      const prompt = flattenMessages(preamble, messages);
      const text = await engine.simpleGenerate(prompt, MAX_TOKENS, modelName, reader);
      return { ok: true, modelName, text: text ?? '' };
    } catch (error) {
      debugLog('[roundtable] the local participant failed');
      const modelName = error instanceof TurnFailure ? error.modelName : NO_NAME;
      return { ok: false, modelName, error: errorMessage(error) };
    }
  };

  async function findLoadedModel(local: NonNullable<typeof engine>, onLoad: OnLoad): Promise<string> {
    const status = await local.getStatus().catch((error: unknown) => {
      throw new TurnFailure(`getStatus failed: ${errorMessage(error)}`);
    });
    if (status.loaded) return status.modelName || NO_NAME;
    try {
      return await loadSomeModel(local, onLoad);
    } catch (error) {
      if (error instanceof TurnFailure) throw error;
      const reason = errorMessage(error);
      onLoad({ state: 'failed', modelName: NO_NAME, error: reason });
      throw new TurnFailure(`Auto-load failed: ${reason}`);
    }
  }

  async function loadSomeModel(local: NonNullable<typeof engine>, onLoad: OnLoad): Promise<string> {
    const { lumoraLocalBaseModel } = settingsManager.getSettings();
    const model = chooseModel(await local.listModels(), lumoraLocalBaseModel);
    if (!model) {
      const reason = 'No local model downloaded';
      onLoad({ state: 'failed', modelName: NO_NAME, error: reason });
      throw new TurnFailure(`${reason}. Download one in Tools → Local Models.`);
    }
    const { filename } = model;
    onLoad({ state: 'loading', modelName: filename });
    loading ??= local.loadModel(filename).finally(() => {
      loading = undefined;
    });
    await loading;
    const { loaded, modelName } = await local.getStatus();
    if (!loaded) {
      const reason = 'Failed to load local model';
      onLoad({ state: 'failed', modelName: filename, error: reason });
      throw new TurnFailure(reason, filename);
    }
    onLoad({ state: 'loaded', modelName: modelName || filename });
    return modelName || NO_NAME;
  }
}

/** The first model that fits the setting in any way, else the first of all. */
function chooseModel(models: DownloadedModel[], wanted: string): DownloadedModel | undefined {
  const fits = ({ filename, name }: DownloadedModel) =>
    filename === wanted || name === wanted || filename.toLowerCase().includes(wanted.toLowerCase());
  return (wanted && models.find(fits)) || models[0];
}

/** The engine takes one text. */
function flattenMessages(preamble: string, messages: ChatMessage[]): string {
  const conversation = withoutSystemMessages(messages).map(
    ({ role, content }) => `${role === 'user' ? 'User' : 'Assistant'}: ${joinText(content)}`,
  );
  return [preamble, joinSystemTexts(messages), ...conversation].filter(Boolean).join('\n\n');
}
