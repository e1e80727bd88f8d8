import { type Request, Router } from 'express';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { GeneratedSummary } from '#shared/profile/profile.js';
import { listUserFacts } from '#shared/profile/profile-portrait.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import {
  gatherExtraContextSources,
  KEYSTONES_HEADING,
  TIMELINE_HEADING,
} from '../../utils/profile/context-profile/extra-context.js';
import { replaceGeneratedSummary } from '../../utils/profile/profile-summary/identity-entries.js';
import { USER_FACTS_HEADING } from '../../utils/profile/profile-summary/portrait-prompt.js';
import { promoteSummaryToCanonical } from '../../utils/profile/profile-summary/promote-summary.js';
import { selectSummarizableMemories } from '../../utils/profile/profile-summary/select-memories.js';
import { type PortraitWriter, writePortrait } from '../../utils/profile/profile-summary/write-portrait.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type ProfileServices, requireMemoryStore } from './profile-routes-context.js';

/** Has a model describe the user from their memories, and makes that the base of their profile. */
export function createGenerateSummaryRoute(services: ProfileServices) {
  const { errands, memoryManager, profileStore } = services;

  return Router().post('/generate-summary', errands.route('portrait', generate, { endsWithPart: true }));

  async function generate({ body }: Request, { signal, tellWords }: ErrandRun): Promise<GeneratedSummary> {
    requireMemoryStore(memoryManager);
    const { provider, includeKeystones, includeTimeline } = recordOf(body);
    const writer = readWriter(textOf(provider).toLowerCase());
    const sources = {
      includeKeystones: Boolean(includeKeystones),
      includeTimeline: Boolean(includeTimeline),
    };
    // Programs outside read what is written from it.
    const { packet, extraContext } = await runAs('outside', () => composePacket(sources));

    const stoppable = withStop(services, signal);
    const summary = await writePortrait(stoppable, writer, packet, { signal, tellWords });
    // From here on all of it is stored, whatever is left out.
    signal.throwIfAborted();
    const isLocal = writer === 'local';
    await replaceGeneratedSummary(memoryManager, { summary, isLocal });
    const canonicalPromotion = await promoteSummaryToCanonical(stoppable, {
      summary,
      trigger: 'auto-generate',
      isLocal,
    });
    return {
      summary,
      canonicalPromotion,
      rawData: packet,
      extraSourcesUsed: {
        keystones: extraContext.includes(KEYSTONES_HEADING),
        timeline: extraContext.includes(TIMELINE_HEADING),
      },
    };
  }

  async function composePacket(sources: { includeKeystones: boolean; includeTimeline: boolean }) {
    const lines = await selectSummarizableMemories(await memoryManager.getMemories());
    const extraContext = await gatherExtraContextSources(services, sources);
    if (lines.length === 0 && !extraContext) {
      throw new Refusal(404, 'No memories or extra context found to generate summary from');
    }
    const facts = listUserFacts((await profileStore.readProfile()) ?? {}).map((fact) => `- ${fact}`);
    const userFacts = facts.length > 0 ? [USER_FACTS_HEADING, ...facts].join('\n') : '';
    const additions = [extraContext, userFacts].filter(Boolean).join('\n\n');
    const packet = additions ? `${lines.join('\n')}\n\n---\n\n${additions}` : lines.join('\n');
    return { packet, extraContext };
  }
}

function readWriter(name: string): PortraitWriter {
  if (name === 'local') return name;
  return CLOUD_PROVIDERS.find((id) => id === name) ?? (name === 'grok' ? 'xai' : 'openai');
}
