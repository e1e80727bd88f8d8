import { type Request, type Response, Router } from 'express';
import type {
  ExportedProfile,
  ProfileDocument,
  ProfileText,
  ScrubFlags,
  ScrubStatus,
} from '#shared/profile/profile.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside, runAs } from '#store/privacy/audience.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import {
  buildExportDocument,
  type NewPortrait,
  readUserIdentity,
} from '../../utils/profile/profile-export/export-document.js';
import { fetchKeystonesForExport } from '../../utils/profile/profile-export/export-keystones.js';
import { createPrivacyScrub, scrubText } from '../../utils/profile/profile-export/privacy-scrub.js';
import { formatProfileAsMarkdown } from '../../utils/profile/profile-export/profile-markdown.js';
import { microPromptSource } from '../../utils/profile/profile-store/profile-changes.js';
import { deriveStructuredFieldsFromSummary } from '../../utils/profile/profile-summary/derive-fields.js';
import { findIdentitySummary } from '../../utils/profile/profile-summary/identity-entries.js';
import { generateMicroPromptFromProfile } from '../../utils/profile/profile-summary/micro-prompt.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type ProfileServices, requireMemoryStore } from './profile-routes-context.js';

const MICRO_FORMATS = ['micro_prompt', 'microprompt', 'micro'];

/** The user's portable profile, as JSON, as a document to read or as a few sentences for any assistant. */
export function createExportProfileRoute(services: ProfileServices) {
  const { memoryManager } = services;
  const applyPrivacyScrub = createPrivacyScrub(services);
  // Outside tools ask for the short text again and again, and each time a model would be paid for the same words.
  let lastWritten: { source: string; text: string } | undefined;

  return Router().all('/export-profile', (req, res) => {
    // Programs outside would learn from the list what was taken out because of them.
    const listsRemoved = recordOf(req.body).listRemoved === true && !isOutside();
    return runAs('outside', () => answer(req, res, listsRemoved));
  });

  async function answer(req: Request, res: Response, listsRemoved: boolean): Promise<void> {
    requireMemoryStore(memoryManager);
    const body = recordOf(req.body);
    const isNew = ['layer1', 'automatic'].includes(textOf(req.query.mode).toLowerCase());
    const portrait = isNew ? await readPortrait(textOf(body.layer1_summary).trim()) : undefined;
    const built = await buildExportDocument(services, portrait);
    const complete = body.includeKeystones === true ? await withKeystones(built) : built;

    // Who has changed their mind about what to take out pays for no answer that comes too late.
    const leaving = new AbortController();
    res.on('close', () => leaving.abort());
    const scrub = await applyPrivacyScrub(complete, readFlags(recordOf(body.redact)), leaving.signal);
    if (leaving.signal.aborted) return;
    const profile = scrub.document.kestrelbAY_profile;
    const tell = ({ removed, ...status }: ScrubStatus) =>
      status.attempted ? { ...status, ...(listsRemoved && { removed }) } : undefined;
    const format = textOf(body.format || req.query.format).toLowerCase();
    if (format === 'markdown') {
      const { text: content, status } = scrubText(formatProfileAsMarkdown(profile), scrub);
      res.json({ format: 'markdown', content, scrubStatus: tell(status) } satisfies ProfileText);
    } else if (MICRO_FORMATS.includes(format)) {
      const written = await findMicroPrompt(profile, scrub.status.attempted, leaving.signal);
      const { text: content, status } = scrubText(written, scrub);
      const generated_at = textOf(profile.generated_at) || null;
      const answer = { format: 'micro_prompt', content, generated_at, scrubStatus: tell(status) } as const;
      res.json(answer satisfies ProfileText);
    } else {
      res.json({ ...scrub.document, _scrubStatus: tell(scrub.status) } satisfies ExportedProfile);
    }
  }

  async function readPortrait(given: string): Promise<NewPortrait> {
    const summary =
      given || ((await findIdentitySummary(memoryManager, await memoryManager.getMemories())) ?? '');
    const identity = await readUserIdentity(services);
    return { summary, fields: await deriveStructuredFieldsFromSummary(services, { ...identity, summary }) };
  }

  async function withKeystones({ kestrelbAY_profile }: ProfileDocument): Promise<ProfileDocument> {
    const keystones = await fetchKeystonesForExport(services);
    return { kestrelbAY_profile: { ...kestrelbAY_profile, ...(keystones.length > 0 && { keystones }) } };
  }

  /** The stored one was written from what the scrub takes out. */
  async function findMicroPrompt(
    profile: JsonRecord,
    isScrubbed: boolean,
    signal: AbortSignal,
  ): Promise<string> {
    const stored = textOf(recordOf(profile.core_profile).micro_prompt);
    if (!isScrubbed && stored.trim()) return stored;
    const source = JSON.stringify(microPromptSource(profile));
    if (lastWritten?.source === source) return lastWritten.text;
    const text = await generateMicroPromptFromProfile(withStop(services, signal), profile);
    if (!text) throw new Refusal(502, 'Failed to generate micro_prompt (no LLM configured or call failed)');
    lastWritten = { source, text };
    return text;
  }
}

function readFlags({ financial, locations, organizations, personal, preserveTerms }: JsonRecord): ScrubFlags {
  const terms = typeof preserveTerms === 'string' ? preserveTerms.split(',') : listOf(preserveTerms);
  return {
    financial: Boolean(financial),
    locations: Boolean(locations),
    organizations: Boolean(organizations),
    personal: Boolean(personal),
    preserveTerms: terms.map((term) => String(term).trim()).filter(Boolean),
  };
}
