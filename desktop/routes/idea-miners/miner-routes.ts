import { mkdirSync } from 'node:fs';
import { type Request, Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type {
  ApprovedProposals,
  DismissedProposals,
  IdeaMinerScan,
  IdeaScanStatus,
  MinedProposal,
  MinedProposals,
  ProposalMinerScan,
} from '#shared/plans/idea-miners.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ProposalLists, ScanReport } from '../../utils/profile/idea-miners/proposal-lists.js';
import { requireFolder } from '../../utils/profile/profile-lists/list-requests.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type MinerRoutesContext = Pick<
  RouteContext,
  'clock' | 'errands' | 'ideaStore' | 'recordChange' | 'resolvedPaths'
>;

type Miner<Item extends MinedProposal> = {
  lists: ProposalLists<Item>;
  scan(profileRoot: string, report: ScanReport): Promise<IdeaMinerScan | ProposalMinerScan>;
  addIdea(profileRoot: string, proposal: Item): Promise<unknown>;
};

type MinerTexts = {
  /** The first part of all paths. */
  name: 'idea-miner' | 'proposal-miner';
  busy: string;
  /** What an approved proposal is called in the list of changes. */
  idea: string;
};

/** The user has a miner look for ideas, and decides on each. Requests may name a profile by its `profileId`. */
export function createMinerRoutes<Item extends MinedProposal>(
  { errands, ideaStore, resolvedPaths, recordChange, clock = systemClock }: MinerRoutesContext,
  { lists, scan, addIdea }: Miner<Item>,
  { name, busy, idea }: MinerTexts,
) {
  const router = Router();
  const status: IdeaScanStatus = { scanning: false, progress: '', lastScanAt: null, lastScanResults: 0 };
  const findRoot = (profileId: unknown) => ideaStore.getProfileRoot(profileId, resolvedPaths);

  router.post(
    `/${name}/scan`,
    (_req, _res, next) => {
      if (status.scanning) throw new Refusal(409, busy, { progress: status.progress });
      next();
    },
    errands.route(name, async ({ body }, { signal, report }) => {
      Object.assign(status, { scanning: true, progress: 'Starting…' });
      try {
        const profileRoot = findRoot(recordOf(body).profileId);
        if (!profileRoot) throw new Refusal(400, 'Profile not resolved');
        mkdirSync(profileRoot, { recursive: true });
        return await scan(profileRoot, {
          signal,
          showProgress(progress) {
            status.progress = progress;
            report(progress);
          },
          noteResults(lastScanResults) {
            Object.assign(status, { lastScanAt: new Date(clock.now()).toISOString(), lastScanResults });
          },
        });
      } finally {
        Object.assign(status, { scanning: false, progress: '' });
      }
    }),
  );

  router.get(`/${name}/status`, (_req, res) => {
    res.json(status);
  });

  router.get(`/${name}/proposals`, ({ query }, res) => {
    const profileRoot = findRoot(query.profileId);
    const proposals = profileRoot ? lists.readProposals(profileRoot) : [];
    proposals.sort((a, b) => (b.proposedAt ?? '').localeCompare(a.proposedAt ?? ''));
    res.json({ proposals, count: proposals.length } satisfies MinedProposals<Item>);
  });

  router.post(`/${name}/approve`, async (req, res) => {
    const { profileRoot, ids } = readDecision(req);
    const { taken, remaining } = await lists.approve(profileRoot, ids, (proposal) =>
      addIdea(profileRoot, proposal),
    );
    recordChange('ideas', `Approved ${taken} ${idea}(s)`);
    res.json({ success: true, approved: taken, remaining } satisfies ApprovedProposals);
  });

  router.post(`/${name}/dismiss`, async (req, res) => {
    const { profileRoot, ids } = readDecision(req);
    const { taken, remaining } = await lists.dismiss(profileRoot, ids);
    res.json({ success: true, dismissed: taken, remaining } satisfies DismissedProposals);
  });

  function readDecision({ body }: Request): { profileRoot: string; ids: ReadonlySet<unknown> } {
    const { profileId, ids } = recordOf(body);
    const profileRoot = requireFolder(findRoot(profileId));
    if (!Array.isArray(ids) || ids.length === 0) throw new Refusal(400, 'ids array is required');
    return { profileRoot, ids: new Set(ids) };
  }

  return router;
}
