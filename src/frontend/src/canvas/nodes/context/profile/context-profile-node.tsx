/*
 * Shows the profile kept in the node's data and offers the ways to renew it: a refresh, a quick
 * check-in and suggested updates. All three end in the same `load`, which fetches the profile and
 * writes it into the node, from where the header, overview and details are drawn again. What is
 * unfolded is kept in the node's data too, whereas the open dialog is state of this component
 * only.
 */
import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { loadContextProfile } from '../../../controller/context-profile.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CheckInDialog } from '../check-in/check-in-dialog.js';
import { QUICK_CHECK_IN_FIELDS } from '../check-in/quick-check-in-fields.js';
import { ProposalList } from '../proposals/proposal-list.js';
import { useProposals } from '../proposals/use-proposals.js';
import type { ContextProfileData } from './context-profile-data.js';
import { ProfileDetails } from './profile-details.js';
import { ProfileHeader } from './profile-header.js';
import { ProfileOverview } from './profile-overview.js';
import { listProfileSections } from './profile-sections.js';

/** Who the user is, for the models of every chat that this node leads to. */
export function ContextProfileNode({ id, data, selected }: CanvasNodeProps<ContextProfileData>) {
  const canvas = useCanvas();
  const { attempt, isRunning } = useAttempts();
  // The dialog is mounted only while this is true, so each opening begins with the answers stored
  // at that time.
  const [isCheckingIn, setIsCheckingIn] = useState(false);
  const load = () => canvas.runTurn(loadProfile);
  const proposals = useProposals(load);
  // Worked out from the data at each render. Without any section the header gets no toggle, and
  // the details stay away even if `showDetails` is still true.
  const sections = listProfileSections(data);
  const isOpen = data.showDetails ?? false;

  /** The node itself tells when the profile could not be read. */
  async function loadProfile(): Promise<void> {
    // A failure becomes a status instead of a rejection, so a caller of `load` does not learn of
    // it from the promise. No other field is given, which leaves the last known profile in place.
    const fields = await loadContextProfile().catch((error) => {
      console.error('[ContextProfileNode] Refresh failed:', error);
      return { status: 'error' };
    });
    canvas.updateNodeData(id, fields);
  }

  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.context} minWidth={280} minHeight={60}>
      <NodeColumn>
        <ProfileHeader
          data={data}
          isRefreshing={isRunning()}
          onRefresh={() => attempt('Refresh failed', load)}
          onCheckIn={() => setIsCheckingIn(true)}
          search={proposals.search}
          onPropose={proposals.propose}
          isOpen={isOpen}
          onToggle={
            sections.length > 0 ? () => canvas.updateNodeData(id, { showDetails: !isOpen }) : undefined
          }
        />
        <NodeBody isWhole={!isOpen}>
          <ProfileOverview data={data} />
          {isOpen && sections.length > 0 && (
            <ProfileDetails
              {...{ data, sections }}
              onToggleSection={(section) => {
                // Copies the state of the other sections, which would be lost otherwise. A section
                // without an entry is closed, so its first toggle stores true.
                const open = data.expandedSections ?? {};
                canvas.updateNodeData(id, { expandedSections: { ...open, [section]: !open[section] } });
              }}
            />
          )}
          <ProposalList {...proposals} />
        </NodeBody>
      </NodeColumn>
      {isCheckingIn && (
        <CheckInDialog
          fields={QUICK_CHECK_IN_FIELDS}
          saveLabel="Save Check-in"
          stored={{
            today_focus: data.dynamicContext?.todayFocus,
            current_blockers: data.dynamicContext?.currentBlockers,
            work_mode: data.dynamicContext?.workMode,
            format_pref: data.interactionPrefs?.formatPref,
          }}
          onClose={() => setIsCheckingIn(false)}
          onSaved={load}
        />
      )}
    </NodeShell>
  );
}
