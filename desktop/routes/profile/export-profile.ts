import { type Request, type Response, Router } from 'express';
import { runAs } from '../../../src/backend/common/audience.js';
import type {
  ExportedProfile,
  ProfileDocument,
  ProfileText,
  ScrubFlags,
} from '../../../src/shared/profile.js';
import { type JsonRecord, listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import {
  buildExportDocument,
  type NewPortrait,
  readUserIdentity,
} from '../../utils/profile/profile-export/export-document.js';
import { fetchKeystonesForExport } from '../../utils/profile/profile-export/export-keystones.js';
import { applyPrivacyScrub } from '../../utils/profile/profile-export/privacy-scrub.js';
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
  // Outside tools ask for the short text again and again, and each time a model would be paid for the same words.
  let lastWritten: { source: string; text: string } | undefined;

  return Router().all('/export-profile', (req, res) => runAs('outside', () => answer(req, res)));

  async function answer(req: Request, res: Response): Promise<void> {
    requireMemoryStore(memoryManager);
    const body = recordOf(req.body);
    const isNew = ['layer1', 'automatic'].includes(textOf(req.query.mode).toLowerCase());
    const portrait = isNew ? await readPortrait(textOf(body.layer1_summary).trim()) : undefined;
    const built = await buildExportDocument(services, portrait);
    const complete = body.includeKeystones === true ? await withKeystones(built) : built;

    const flags = readFlags(recordOf(body.redact));
    const { document, status } = await applyPrivacyScrub(services, complete, flags);
    const profile = document.kestrelbAY_profile;
    const scrubStatus = status.attempted ? status : undefined;
    const format = textOf(body.format || req.query.format).toLowerCase();
    if (format === 'markdown') {
      const content = formatProfileAsMarkdown(profile);
      res.json({ format: 'markdown', content, scrubStatus } satisfies ProfileText);
    } else if (MICRO_FORMATS.includes(format)) {
      const content = await findMicroPrompt(profile, status.attempted);
      const generated_at = textOf(profile.generated_at) || null;
      res.json({ format: 'micro_prompt', content, generated_at, scrubStatus } satisfies ProfileText);
    } else {
      res.json({ ...document, _scrubStatus: scrubStatus } satisfies ExportedProfile);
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
  async function findMicroPrompt(profile: JsonRecord, isScrubbed: boolean): Promise<string> {
    const stored = textOf(recordOf(profile.core_profile).micro_prompt);
    if (!isScrubbed && stored.trim()) return stored;
    const source = JSON.stringify(microPromptSource(profile));
    if (lastWritten?.source === source) return lastWritten.text;
    const text = await generateMicroPromptFromProfile(services, profile);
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
