/*
 * Shows one branch with a switch, a label and a checkbox for each context track. The card keeps
 * its own copy of the settings, filled once from the branch and the defaults, and shows that copy
 * from then on. Every edit goes through change, which updates the copy and hands the full settings
 * to the caller, so there is no separate step for saving.
 */
import { Trash2 } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { classNames } from '#lib/ui/class-names.js';
import { TextField } from '#lib/ui/field.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { BranchConfig, ContextTracks } from '#shared/graph/graph-records.js';
import { ALL_TRACKS, type ManagedBranch } from './managed-branches.js';

/**
 * The ids are the keys under which the settings store each track, and the order is that of the
 * checkboxes.
 */
const TRACKS: { id: keyof ContextTracks; label: string; dot: string }[] = [
  { id: 'identity', label: 'Identity', dot: 'bg-gpt' },
  { id: 'projects', label: 'Projects', dot: 'bg-good' },
  { id: 'workingMemory', label: 'Memory', dot: 'bg-local' },
  { id: 'tools', label: 'Tools', dot: 'bg-grok' },
];
/**
 * Fills in whole fields that a branch lacks: settings of only { enabled: true } get all tracks and
 * an empty label. The merge is shallow, so a tracks object in the branch replaces this one
 * entirely.
 */
const DEFAULT_CONFIG: BranchConfig = { enabled: true, tracks: ALL_TRACKS, label: '' };

type BranchCardProps = {
  branch: ManagedBranch;
  targetName: string;
  /**
   * Gets the complete settings each time, not just the field that changed.
   */
  onUpdate: (config: BranchConfig) => void;
  onDelete: () => void;
};

/** Where a branch leads, and what may flow along it. */
export function BranchCard({ branch, targetName, onUpdate, onDelete }: BranchCardProps) {
  // The graph tells of changes with a delay, in which typed letters would be lost.
  const [config, setConfig] = useState({ ...DEFAULT_CONFIG, ...branch.branchConfig });
  const { enabled, label, tracks } = config;

  function change(fields: Partial<BranchConfig>): void {
    // Fields that are not named keep their value. As this merge is shallow too, a change to one
    // track must pass the other tracks along, as the checkboxes below do.
    const next = { ...config, ...fields };
    setConfig(next);
    onUpdate(next);
  }

  return (
    <SubjectItem className="flex flex-col gap-3 rounded-lg border border-line bg-raised p-4">
      <div className="flex items-start justify-between gap-4">
        <Checkbox
          label={<SubjectName>To: {targetName}</SubjectName>}
          isChecked={enabled}
          onChange={(enabled) => change({ enabled })}
        />
        <IconButton label="Delete branch" size="small" look="danger" onClick={onDelete}>
          <Trash2 />
        </IconButton>
      </div>
      <TextField
        label="Branch label"
        isLabelHidden
        placeholder="Branch label (optional)"
        value={label}
        onChange={(event) => change({ label: event.target.value })}
      />
      <div className="flex flex-wrap gap-x-6 gap-y-2">
        {TRACKS.map(({ id, label, dot }) => (
          <Checkbox
            key={id}
            label={
              <span className={classNames('flex items-center gap-1.5', !tracks[id] && 'text-ink-faint')}>
                <span
                  aria-hidden
                  className={classNames('size-2 rounded-full', dot, !tracks[id] && 'opacity-40')}
                />
                {label}
              </span>
            }
            isChecked={tracks[id]}
            onChange={(isOn) => change({ tracks: { ...tracks, [id]: isOn } })}
          />
        ))}
      </div>
    </SubjectItem>
  );
}
