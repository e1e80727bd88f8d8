import { createHash } from 'node:crypto';
import type { Clock } from '#base/clock/clock.js';
import { systemClock } from '#base/clock/clock.js';
import type { ProfileDocument } from '#shared/profile/profile.js';
import { readPortrait, readSummary } from '#shared/profile/profile-portrait.js';
import type { UserIdentity } from '#shared/profile/user-profile.js';
import { localDay } from '#shared/values/local-day.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { Settings } from '../../../settings/settings.js';
import type { ProfileStore } from '../profile-store/profile-store.js';
import { openUserIdentity } from '../profile-store/user-identity.js';
import { emptyStructuredFields, type StructuredFields } from '../profile-summary/derive-fields.js';
import { findIdentitySummary } from '../profile-summary/identity-entries.js';
import { type MemoryStatistics, measureMemories } from './memory-statistics.js';
import { extractResumeData } from './resume-data.js';
import { bulletsFromProfile } from './summary-bullets.js';

export type ExportDocumentServices = Pick<RouteContext, 'memoryManager' | 'getProfileDir'> & {
  settingsManager: Pick<Settings, 'getSettings'>;
  profileStore: Pick<ProfileStore, 'readProfile'>;
  desktopApp: Pick<RouteContext['desktopApp'], 'version'>;
  clock?: Clock;
};

/** What a new profile is made of in place of the stored one. */
export type NewPortrait = {
  summary: string;
  /** Null where no model could tell them. */
  fields: StructuredFields | null;
};

/** What only the user sets. It stands in exports as it is stored. */
const USER_SECTIONS = ['guided_inputs', 'values_tags', 'dynamic_context', 'interaction_preferences'];

/** Models wrote these into profiles that were to be begun anew; nothing is known of the user then. */
const RESET_PLACEHOLDER = /profile reset|field empty pending/;

/** The profile for other programs, with what it rests on: the stored one, or a new one made of a portrait. */
export async function buildExportDocument(
  services: ExportDocumentServices,
  portrait?: NewPortrait,
): Promise<ProfileDocument> {
  const { memoryManager, profileStore, settingsManager, desktopApp, clock = systemClock } = services;
  const nowMs = clock.now();
  const memories = await memoryManager.getMemories();
  const statistics = await measureMemories(memories, nowMs);
  const stored = await profileStore.readProfile().catch(() => null);
  const profile = {
    ...describeOrigin(portrait ? null : stored, nowMs),
    ...(await describeUser(services, { memories, stored: stored ?? {}, portrait })),
    ...describeSource({
      statistics,
      nowMs,
      model: settingsManager.getSettings().chatModel,
      version: desktopApp.version,
    }),
  };
  return { kestrelbAY_profile: sign(profile, nowMs) };
}

function describeOrigin(stored: JsonRecord | null, nowMs: number): JsonRecord {
  return {
    version: '1.0',
    generated_at: textOf(stored?.generated_at) || new Date(nowMs).toISOString(),
    generation_method:
      textOf(stored?.generation_method) || (stored?.guided_inputs ? 'layer_2_guided' : 'layer_1_automatic'),
  };
}

async function describeUser(
  services: ExportDocumentServices,
  {
    memories,
    stored,
    portrait,
  }: { memories: readonly StoredEntry[]; stored: JsonRecord; portrait?: NewPortrait },
): Promise<JsonRecord> {
  const { primary_focus, ...defaults } = emptyStructuredFields();
  const source: JsonRecord = portrait ? { ...portrait.fields } : stored;
  const sections = Object.entries(defaults).map(([name, fallback]) => [name, orElse(source[name], fallback)]);
  const kept = portrait ? [] : USER_SECTIONS.filter((name) => stored[name] !== undefined);
  const resumeData = await extractResumeData(memories);
  return {
    core_profile: describeCore({
      base: portrait ? {} : recordOf(stored.core_profile),
      stored,
      identity: await readUserIdentity(services),
      identitySummary: (await findIdentitySummary(services.memoryManager, memories)) ?? '',
      portrait,
      primaryFocus: portrait?.fields?.primary_focus ?? primary_focus,
    }),
    ...Object.fromEntries(sections),
    ...Object.fromEntries(kept.map((name) => [name, stored[name]])),
    ...(resumeData && { resume_data: resumeData }),
  };
}

function describeCore(known: {
  base: JsonRecord;
  stored: JsonRecord;
  identity: UserIdentity;
  identitySummary: string;
  portrait?: NewPortrait;
  primaryFocus: string;
}): JsonRecord {
  const { base, stored, identity, identitySummary, portrait, primaryFocus } = known;
  // Readers get no word of when the user said what, so what has changed since stands in the text itself.
  const storedSummary = portrait ? '' : readPortrait(stored).trim();
  const isPlaceholder = RESET_PLACEHOLDER.test(storedSummary);
  const markdown = portrait?.summary.trim() || (isPlaceholder ? '' : storedSummary) || identitySummary;
  const microPrompt = textOf(base.micro_prompt);
  const { known_until: _, ...ai_summary } = recordOf(base.ai_summary);
  // The short statements have no room for what holds over them.
  const isCorrected = storedSummary !== readSummary(stored).trim();
  return {
    ai_summary:
      isRecord(base.ai_summary) && storedSummary && !isPlaceholder
        ? {
            ...ai_summary,
            markdown: storedSummary,
            ...(isCorrected && { bullets: bulletsFromProfile(stored, storedSummary) }),
          }
        : { markdown, bullets: bulletsFromProfile(stored, markdown) },
    name: base.name || identity.name,
    profession: base.profession || identity.profession,
    primary_focus: base.primary_focus || primaryFocus,
    ...(microPrompt.trim() && !isPlaceholder && { micro_prompt: microPrompt }),
  };
}

function describeSource(facts: {
  statistics: MemoryStatistics;
  nowMs: number;
  model: string;
  version: string;
}): JsonRecord {
  const { statistics, nowMs, model, version } = facts;
  const { count, uniqueTags, dataSources, start, end, sizeKb, confidence } = statistics;
  return {
    provenance: {
      generator: 'kestrelbAY/export-profile',
      model: model || 'unknown',
      app_version: version || 'unknown',
      run_id: `exp_${nowMs}`,
      source_stats: {
        total_memories: count,
        unique_tags: uniqueTags,
        data_sources: dataSources.length,
      },
    },
    metadata: {
      memories_analyzed: count,
      data_sources: dataSources,
      time_range: { start: localDay(start), end: localDay(end) },
      raw_data_size: `~${sizeKb}KB`,
      confidence_score: confidence,
    },
    confidence: { score: confidence, scale: '0-1', method: 'data-coverage-heuristic' },
  };
}

/** Readers check a copy by the digest of everything but these three members and what was attached later. */
function sign(profile: JsonRecord, nowMs: number): JsonRecord {
  return {
    ...profile,
    metadata: {
      ...recordOf(profile.metadata),
      schema_version: '1.0',
      normalized_at: new Date(nowMs).toISOString(),
      content_sha256: createHash('sha256').update(JSON.stringify(profile)).digest('hex'),
    },
  };
}

/** By the name that the user gave last, wherever that was. */
export async function readUserIdentity({
  getProfileDir,
  settingsManager,
}: Pick<ExportDocumentServices, 'getProfileDir' | 'settingsManager'>): Promise<UserIdentity> {
  const identity = await openUserIdentity(getProfileDir()).read();
  if (identity.name || identity.profession) return identity;
  const { userName = '', userProfession = '' } = settingsManager.getSettings();
  return { name: userName, profession: userProfession };
}

/** An empty list was left empty, while a text would say so by its own words. */
function orElse(value: unknown, fallback: unknown): unknown {
  return value === undefined || value === null || value === '' ? fallback : value;
}
