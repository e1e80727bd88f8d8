/*
 * Turns a profile into instructions and an MCP entry for Claude Code, as a preview, as a bundle on
 * disk or as an entry in the assistant's configuration. Each of the four operations reads the
 * sources anew. `createPreview` filters them, assembles the text and compares it with what earlier
 * exports left; `saveBundle` takes finished text from its request and does not filter it again. It
 * also saves the state from which `createPreview` and `readStaleness` later tell the age of the
 * export. The classifiers remember their answers inside the object made here, so a new object for
 * each request would ask the model again each time.
 */
import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { systemClock } from '#base/clock/clock.js';
import { getDataFolders } from '#base/paths/data-root.js';
import type {
  ExportBundle,
  ExportBundleRequest,
  ExportMcpEntry,
  ExportPreview,
  ExportPreviewRequest,
  ExportStalenessAnswer,
  LastExport,
  McpInstallation,
} from '#shared/exports/claude-code-export.js';
import { isRedactionCategory, REDACTION_CATEGORIES } from '#shared/exports/redaction-categories.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { hashBlock } from '#shared/texts/generated-block.js';
import { localDay } from '#shared/values/local-day.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { Refusal } from '../../system/http/refusal.js';
import { createProfileRegistry } from '../../system/profiles/profile-registry.js';
import { createBridgeEntry } from '../assistant-configs/bridge-entry.js';
import { findConfigFile } from '../assistant-configs/client-files.js';
import { createKeystoneClassifier } from './classify-keystones.js';
import { isRegistered, readClaudeJson, registerServer, SERVER_KEY } from './claude-json.js';
import { assembleClaudeMd } from './claude-md.js';
import { type ExportSourcesContext, readExportSources } from './export-sources.js';
import { createExportState } from './export-state.js';
import { filterNotes } from './filter-notes.js';
import { categorizeKeystones, countKeystones } from './keystone-sections.js';
import { addUnseenLines, keepSurroundings, readWrittenFile, type WrittenFile } from './own-lines.js';
import { INSTRUCTIONS_FILE, writeBundle } from './write-bundle.js';

export type ClaudeCodeExportContext = ExportSourcesContext &
  Pick<
    RouteContext,
    'activeProfileId' | 'clock' | 'desktopApp' | 'KESTRELBAY_ROOT' | 'recordChange' | 'writeText'
  >;

/** Hands what Kestrelbay knows of the user on to Claude Code, as far as the user wants it. */
export function createClaudeCodeExport(context: ClaudeCodeExportContext) {
  const { clock = systemClock, debugLog, desktopApp, recordChange, resolvedPaths } = context;
  const { activeProfileId, KESTRELBAY_ROOT } = context;
  const classify = createKeystoneClassifier(context);
  // Apart, so that each stays known while the other changes.
  const classifyNotes = createKeystoneClassifier(context);
  const state = createExportState(resolvedPaths);
  const registry = createProfileRegistry({ profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT });

  async function createPreview(request: ExportPreviewRequest): Promise<ExportPreview> {
    const { redactionCategories, includeLumora } = request;
    const sources = await readExportSources(context);
    const { profileId, name, keystones } = sources;
    // Both filters run side by side, and a refusal from either fails the whole preview. When the
    // notes are not wanted, an empty brief goes in and comes back without a call to the model.
    const [{ kept, stats }, { notes: brief, leftOut }] = await Promise.all([
      leaveOut(redactionCategories, keystones),
      filterBrief(redactionCategories, includeLumora ? sources.brief : ''),
    ]);
    // Grouped after the filtering, so `keystoneCount` below counts what is left.
    const sections = categorizeKeystones(kept);
    // Taken once, so the text and its metadata carry the same moment.
    const generatedAt = new Date(clock.now()).toISOString();
    const markdown = assembleClaudeMd({ name, profileId, sections, brief, generatedAt });
    // Before the first export, `lastExport` is undefined and `bundled` is null. The installed file
    // can still exist then, and its text has to tell whose it is.
    const { installed, bundled, lastExport } = await findWrittenFiles();
    // Another profile's lines are none of this one's business.
    const isOwn = lastExport?.installed === 'this' || isWrittenFor(installed, profileId);
    // `hasLumoraBrief` speaks of the source and `lumoraIncluded` of the result: when the filter
    // takes out all sentences, the first is true and the second false.
    return {
      markdown: keepSurroundings(markdown, [isOwn ? installed : null, bundled]),
      meta: {
        profileName: name,
        profileId,
        keystoneCount: countKeystones(sections),
        hasLumoraBrief: sources.brief !== '',
        lumoraIncluded: brief !== '',
        lumoraSentencesLeftOut: leftOut,
        installTarget: findInstallTarget(),
        generatedAt,
        redactionStats: stats,
        redactionCategoriesApplied: redactionCategories,
        includeLumoraApplied: includeLumora,
      },
      mcp: await describeMcp(profileId),
      // Of all keystones: what the filters leave out is no change since the last export.
      staleness: await state.computeStaleness(sources, clock.now()),
      lastExport,
      redactionVocabulary: REDACTION_CATEGORIES,
    };
  }

  function isWrittenFor(file: WrittenFile | null, profileId: string): boolean {
    // Reads the owner out of the sentence in the file itself: "for the `work` profile on " gives
    // `work`. A missing file or one without this sentence leaves the owner undefined, so it
    // belongs to no profile.
    const [, owner] = /for the `(.+)` profile on /.exec(file?.text ?? '') ?? [];
    // So all profiles were called once.
    return owner === profileId || (owner === 'default' && registry.isOnlyPerson(activeProfileId));
  }

  /** What earlier exports have left on this computer. */
  async function findWrittenFiles() {
    // Read before the files, since it tells where the last bundle lies.
    const bundle = await state.readLastBundle();
    const [installed, bundled] = await Promise.all([
      readWrittenFile(findInstallTarget()),
      bundle && readWrittenFile(join(bundle.path, INSTRUCTIONS_FILE)),
    ]);
    if (!bundle) return { installed, bundled };
    // A state without a hash falls back to the bundle's file as it is on disk now.
    const blockHash = bundle.blockHash || (await hashBlock(bundled?.text ?? ''));
    // Compares hashes rather than paths, because the user copies the file to the install target by
    // hand or lets Claude Code do it.
    const isThis = installed && (await hashBlock(installed.text)) === blockHash;
    const lastExport: LastExport = {
      blockHash,
      installed: !installed ? 'nothing' : isThis ? 'this' : 'another',
    };
    return { installed, bundled, lastExport };
  }

  // Gives the keystones that stay, and for each category the number of those it removed.
  async function leaveOut(categories: string[], keystones: Keystone[]) {
    const stats: Record<string, number> = {};
    if (categories.length === 0) return { kept: keystones, stats };
    // Names outside the vocabulary are dropped here. If none remain, the classifier is still
    // asked, but its failure is forgiven below, since there is nothing to keep out.
    const unwanted = categories.filter(isRedactionCategory);
    const classification = await classify(keystones).catch((error: unknown) => {
      if (unwanted.length === 0) return new Map<string, string[]>();
      // Without an answer, the file would hold just what the user wants to keep out of it.
      throw new Refusal(502, `The keystones could not be filtered: ${errorMessage(error)}`);
    });
    const kept = keystones.filter(({ id }) => {
      // A keystone without an entry in the classification has no reasons and is kept.
      const reasons = (classification.get(id) ?? []).filter((tag) => unwanted.includes(tag));
      // Counts each category once per keystone, even if the model repeats a tag. With two unwanted
      // tags, one keystone raises two counts, so the sum can exceed the number of keystones left
      // out.
      for (const reason of new Set(reasons)) stats[reason] = (stats[reason] ?? 0) + 1;
      return reasons.length === 0;
    });
    return { kept, stats };
  }

  async function filterBrief(categories: string[], brief: string) {
    const unwanted = categories.filter(isRedactionCategory);
    // Unlike `leaveOut`, this returns before asking the model when no known category is chosen.
    if (!brief || unwanted.length === 0) return { notes: brief, leftOut: 0 };
    return filterNotes(brief, unwanted, classifyNotes).catch((error: unknown) => {
      throw new Refusal(502, `Lumora's notes could not be filtered: ${errorMessage(error)}`);
    });
  }

  // Only reads the configuration; `installMcp` is what writes to it.
  async function describeMcp(profileId: string): Promise<ExportMcpEntry> {
    const { absoluteConfigPath: targetPath } = findConfigFile('claude-code');
    const serverEntry = createEntry(profileId);
    // A failure becomes its message, so `found` is either the settings or a string, and the
    // `typeof` tests below tell them apart. A damaged configuration thus shows up as `readError`
    // and does not spoil the preview.
    const found = await readClaudeJson(targetPath).catch(errorMessage);
    return {
      serverKey: SERVER_KEY,
      targetPath,
      snippet: createSnippet(profileId),
      alreadyRegistered: typeof found !== 'string' && isRegistered(found),
      readError: typeof found === 'string' ? found : null,
      serverEntry,
    };
  }

  // The client id differs by profile, but `SERVER_KEY` does not: registering for a second profile
  // replaces the entry of the first.
  function createEntry(profileId: string) {
    return createBridgeEntry({
      clientId: `claude-code-${profileId}`,
      isPackaged: desktopApp.isPackaged,
      dataRoot: KESTRELBAY_ROOT,
    });
  }

  // Has the nesting of the configuration file, so its content can be merged there as it stands.
  function createSnippet(profileId: string): string {
    return JSON.stringify({ mcpServers: { [SERVER_KEY]: createEntry(profileId) } }, null, 2);
  }

  // Tells the age of the last export without filtering or classifying anything.
  async function readStaleness(): Promise<ExportStalenessAnswer> {
    const staleness = await state.computeStaleness(await readExportSources(context), clock.now());
    return { staleness, lastExport: (await findWrittenFiles()).lastExport };
  }

  async function installMcp(): Promise<McpInstallation> {
    const { profileId } = await readExportSources(context);
    const { absoluteConfigPath: targetPath } = findConfigFile('claude-code');
    // Throws when the existing configuration cannot be used, so the change below is recorded only
    // after a successful write.
    const installation = await registerServer(targetPath, createEntry(profileId));
    const verb = installation.previouslyRegistered ? 're-registered' : 'registered';
    recordChange('export', `MCP entry "${SERVER_KEY}" ${verb} in ${targetPath}`);
    return { ok: true, targetPath, ...installation };
  }

  async function saveBundle({
    content,
    targetPath,
    since = '',
    includeMcp = true,
  }: ExportBundleRequest): Promise<ExportBundle> {
    const sources = await readExportSources(context);
    const { profileId } = sources;
    // A relative path would depend on the working directory of this process, not on the user's
    // choice.
    if (!isAbsolute(targetPath)) throw new Refusal(400, 'targetPath must be absolute');
    // The id becomes part of a folder name, where `a/b` would turn into two nested folders.
    if (/[/\\]/.test(profileId)) throw new Refusal(400, 'The profile id holds a path separator');
    const generatedAt = new Date(clock.now()).toISOString();
    // One folder for each profile and local day, so a second export on the same day to the same
    // place meets the files of the first.
    const bundlePath = join(targetPath, `kestrelbay-export-${profileId}-${localDay(generatedAt)}`);
    // Has to run before `writeBundle`, which writes into the same folder; afterwards the lines of
    // the earlier file would be gone.
    const claudeMd = addUnseenLines(
      content,
      since,
      await readWrittenFile(join(bundlePath, INSTRUCTIONS_FILE)),
    );
    const files = await writeBundle(bundlePath, {
      profileId,
      claudeMd,
      mcpSnippet: includeMcp ? createSnippet(profileId) : null,
      generatedAt,
    });
    recordChange('export', `Claude Code bundle written to ${bundlePath}`);
    try {
      // Hashes the text as it was sent, not `claudeMd`, which may hold kept lines as well.
      // `findWrittenFiles` compares the installed file with this hash.
      const bundle = { path: bundlePath, blockHash: await hashBlock(content) };
      // Saved after the files are written, so the state does not point to a bundle that failed.
      await state.save(sources, bundle, clock.now());
    } catch {
      // The bundle is there all the same; only its age will not be known.
      debugLog('[ExportCC] state write failed');
    }
    // `hasKeptLines` appears only when lines were added; spreading `false` adds no field.
    return { ok: true, bundlePath, files, ...(claudeMd !== content && { hasKeptLines: true }) };
  }

  return { createPreview, readStaleness, installMcp, saveBundle };
}

/** Where Claude Code looks for instructions that hold for all projects. */
function findInstallTarget(): string {
  return join(homedir(), '.claude', 'CLAUDE.md');
}
