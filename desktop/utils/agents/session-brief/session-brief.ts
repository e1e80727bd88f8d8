/*
 * Gathers the sections of a brief from projects, keystones, notebook pages, memories and
 * scratchpads. `assembleBrief` first settles, one after the other, which project is meant, since
 * the later readers compare against that answer. The readers then run side by side, each with a
 * fallback of its own, and their results are joined into sections and a list of sources. Keystones
 * are read once and serve both the identity part and the gotchas. An empty `projectId` is allowed:
 * the project is then the one opened last, and decisions and talk are not narrowed to a project.
 */
import { getDataFolders } from '#base/paths/data-root.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { fitText } from '#shared/texts/cut-text.js';
import { readAudienceFilter, runAs, runInRepository } from '#store/privacy/audience.js';
import { lastNameOf } from '#store/privacy/project-name.js';
import type { RouteContext } from '../../../server/route-context.js';
import { readCurrentKeystones } from '../../knowledge/keystones/current-keystones.js';
import type { Keystone } from '../../knowledge/keystones/keystone.js';
import { getPartnerMemoryPath, getPartnerProfileId } from '../../system/profiles/partnerships.js';
import { createScratchpads } from '../scratchpad/scratchpads.js';
import type { BriefSections } from './brief-markdown.js';
import { readCollaborationPart } from './collaboration-part.js';
import { createProjectFinder, findProject, loadProjectFinder, type ProjectFinder } from './find-project.js';
import { readDecisions, readWorkingNotes } from './left-by-others.js';
import { createNameFinder } from './names-in-texts.js';
import { readRecentContext } from './recent-context.js';

/**
 * Handed on whole to several readers, so what one of them newly needs from the context must be
 * picked here as well.
 */
export type BriefServices = Pick<
  RouteContext,
  | 'KESTRELBAY_ROOT'
  | 'activeProfileId'
  | 'clock'
  | 'debugLog'
  | 'getKeystoneBaseDir'
  | 'keystoneIndexUtils'
  | 'memoryManager'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'settingsManager'
>;

const MAX_IDENTITY_ITEMS = 5;
const MAX_PARTNER_ITEMS = 5;
const MAX_GOTCHAS = 8;
/**
 * For gotchas alone. Identity items and partner observations are limited in number but given at
 * full length.
 */
const MAX_ITEM_LENGTH = 200;
/** What must not be done comes before what is only liked. */
const GOTCHA_RANKS = new Map([
  ['constraint', 1],
  ['rule', 1],
  ['preference', 2],
]);

/**
 * What an agent should know when it begins to work with the user. No model is asked. A source that fails costs only its
 * own part; `dataSources` names those that had something to say.
 */
export async function assembleBrief(
  services: BriefServices,
  { projectId, notebookProfileId }: { projectId: string; notebookProfileId: string },
): Promise<{ sections: BriefSections; dataSources: string[] }> {
  const { debugLog, projectIndexUtils, notebookManager, getKeystoneBaseDir } = services;

  // Takes a promise that is already running and turns its rejection into the fallback, so that
  // `Promise.all` below still resolves for the other parts.
  function orElse<T>(part: Promise<T>, source: string, fallback: T): Promise<T> {
    return part.catch(() => {
      debugLog(`[session-brief] ${source} could not be read and are left out`);
      return fallback;
    });
  }

  // With the empty finder as fallback no project is found by name, and places are compared only by
  // their folders or by the keys made from their names.
  const finder = await orElse(
    loadProjectFinder(projectIndexUtils),
    'projects',
    createProjectFinder({ projects: [] }),
  );
  // Stays empty when the project is asked for by id or name, or not at all; the readers below
  // still run through `runInRepository`, then with an empty string.
  const repository = finder.isFolder(projectId) ? await finder.findCode(projectId) : '';
  // From here on a path counts as the code it belongs to, so a folder deep inside a repository
  // gets the same brief as its root, unless the user has a project for that part.
  const asked = repository || projectId;
  // Null leaves out `activeProject`, makes `listNames` fall back to the name in `asked`, and ranks
  // gotchas by category alone.
  const project = await orElse(findProject(projectIndexUtils, asked), 'projects', null);
  const wanted = { asked, finder };
  const decided = { ...wanted, profileId: notebookProfileId, clock: services.clock };
  const said = { ...wanted, names: listNames(asked, project, finder), projectId: project?.id };
  // The names on the left match the readers by position, so both lists must change together.
  const [{ current }, pendingCount, partnerObservations, decisions, talk, workingNotes, collaboration] =
    await Promise.all([
      orElse(readCurrentKeystones(services, getKeystoneBaseDir()), 'keystones', {
        current: [],
        outdated: [],
      }),
      orElse(countProposals(services), 'proposals', 0),
      orElse(readPartnerObservations(services), 'keystones of the partner', []),
      orElse(
        runInRepository(repository, () => readDecisions(services, decided)),
        'decisions',
        [],
      ),
      orElse(
        runInRepository(repository, () => readRecentContext(services, said)),
        'memories',
        [],
      ),
      orElse(readWorkingNotes(createScratchpads(services), asked || project?.id), 'working notes', []),
      orElse(
        runInRepository(repository, async () => {
          // Only an explicit false keeps a folder out: where there is no filter, the call gives
          // undefined and the folder passes.
          const isTold = await readAudienceFilter(services.resolvedPaths.memoryPath);
          return readCollaborationPart(
            notebookManager,
            notebookProfileId,
            (folder) => (!asked || finder.isSame(folder, asked)) && isTold?.({ projectId: folder }) !== false,
          );
        }),
        'notebook pages',
        null,
      ),
    ]);
  // `keystoneCount` below counts all current keystones, not just these: with 12 current ones, 7 of
  // them on identity, the count is 12 and 5 items are listed.
  const identityItems = current.filter(({ category }) => category === 'identity');

  const sections: BriefSections = {
    identity:
      identityItems.length > 0
        ? {
            keystoneCount: current.length,
            items: identityItems.slice(0, MAX_IDENTITY_ITEMS).map(({ content }) => content),
          }
        : null,
    partnerObservations,
    activeProject: project && {
      id: project.id,
      name: project.name,
      description: project.description || null,
      lastActivity: project.lastOpenedAt || null,
    },
    recentContext: [...decisions, ...talk],
    openQuestions: [
      ...workingNotes,
      // Nobody has looked at them yet, and a miner may have found something private: their number is enough.
      ...(pendingCount > 0
        ? [{ content: `Awaiting the user's review: ${pendingCount}`, source: 'keystones', createdAt: null }]
        : []),
    ],
    knownGotchas: selectGotchas(current, project),
    collaborationSummary: collaboration?.collaborationSummary ?? null,
    recentObservations: collaboration?.recentObservations ?? [],
  };
  // Keystones are named at most once: for the identity part or, without it, for the proposals that
  // wait.
  const dataSources = [
    ...(sections.identity ? ['keystones'] : []),
    ...(partnerObservations.length > 0 ? ['partner-keystones'] : []),
    ...(project ? ['project'] : []),
    ...(talk.length > 0 ? ['memory-search'] : []),
    ...(pendingCount > 0 && !sections.identity ? ['keystones'] : []),
    ...(collaboration ? ['collaboration-profile'] : []),
  ];
  return { sections, dataSources };
}

/** How texts name a project: as the user does, or as its folder is called, unless another one has that name by now. */
function listNames(asked: string, project: ProjectEntry | null, { find }: ProjectFinder): string[] {
  // No names means that no text is searched for one; the talk then comes from the project opened
  // last and from session summaries.
  if (!asked) return [];
  if (!project) return [lastNameOf(asked)];
  // Each further name must lead the finder back to this very project. For "C++" in a folder "C",
  // the length check drops "C" and only "C++" is left. It also drops the empty string of a project
  // without a folder name.
  const others = [project.folderName ?? '', lastNameOf(asked)]
    // Of "C++", the folder has only a letter, which stands for much else.
    .filter((name) => name.length > 1 && find(name)?.id === project.id);
  return [...new Set([project.name, ...others])];
}

/** The one thing that is told of them, for which they must be read as by the user. */
async function countProposals({ keystoneIndexUtils, getKeystoneBaseDir }: BriefServices): Promise<number> {
  // Without the index, or without a pending list in it, the count is 0 and the brief does not
  // mention proposals.
  const index = await runAs('user', async () => keystoneIndexUtils?.readIndex(getKeystoneBaseDir()));
  return index?.pending?.length ?? 0;
}

/**
 * Reads the partner's keystones with the same reader as the user's own, only from the partner's
 * memory path. Without a partner or such a path the part is empty, which is no failure and is not
 * logged.
 */
async function readPartnerObservations(services: BriefServices) {
  const { settingsManager, activeProfileId, KESTRELBAY_ROOT } = services;
  const partner = getPartnerProfileId(settingsManager, activeProfileId, 'keystones');
  const { PROFILES_ROOT } = getDataFolders(KESTRELBAY_ROOT);
  const memoryPath = getPartnerMemoryPath(settingsManager, activeProfileId, PROFILES_ROOT, 'keystones');
  if (!partner || !memoryPath) return [];
  const { current } = await readCurrentKeystones(services, memoryPath);
  return current
    .slice(0, MAX_PARTNER_ITEMS)
    .map(({ content, category }) => ({ content, category: category || 'note', from: partner }));
}

/** Those on the project come first. */
function selectGotchas(keystones: Keystone[], project: { id: string; name: string } | null) {
  // Without a project the list of names is empty, and such a finder matches no text.
  const isNamed = createNameFinder(project ? [project.name] : []);
  // Lower comes first. A preference that names the project gets 0 and so precedes a constraint on
  // something else, which gets 1; a preference on something else gets 2.
  const rankOf = ({ category = '', content, projectId }: Keystone) => {
    const isOnProject = project && (projectId === project.id || isNamed(content));
    return isOnProject ? 0 : GOTCHA_RANKS.get(category)!;
  };
  // The filter must run before the sort, as `rankOf` relies on each category having a rank. The
  // sort is stable, so equals keep the order in which they were read, and the cut comes last so
  // that it drops the lowest ranked.
  return keystones
    .filter(({ category = '' }) => GOTCHA_RANKS.has(category))
    .toSorted((a, b) => rankOf(a) - rankOf(b))
    .slice(0, MAX_GOTCHAS)
    .map(({ content, category = '' }) => ({ content: fitText(content, MAX_ITEM_LENGTH), category }));
}
