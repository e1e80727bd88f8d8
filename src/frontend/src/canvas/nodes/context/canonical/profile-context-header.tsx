/*
 * Draws the title bar of the profile node with its row of buttons. Refreshing, editing, checking
 * in and opening the details are handed to the parent by callbacks, while upload, export and the
 * summary run through `useProfileFiles`. That hook gets `onChange` and calls it after an upload or
 * when a summary is done, so that the parent can load the profile again. The buttons for export
 * and for copying show only while the node data holds a profile.
 */
import {
  ChevronDown,
  ChevronUp,
  Circle,
  CircleAlert,
  CircleCheck,
  ClipboardCheck,
  Download,
  LoaderCircle,
  type LucideIcon,
  Pencil,
  RefreshCw,
  Sparkles,
  Square,
  Upload,
} from 'lucide-react';
import { ownValue } from '#shared/values/unknown-values.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import { CopyPromptButton } from '../profile/copy-prompt-button.js';
import type { ProfileContextData } from './profile-context-data.js';
import { useProfileFiles } from './use-profile-files.js';

/**
 * Keyed by the `status` in the node data. A status that is not listed, or none at all, falls back
 * to `Circle`.
 */
const STATUS_ICONS: Record<string, LucideIcon> = {
  loading: LoaderCircle,
  loaded: CircleCheck,
  error: CircleAlert,
  empty: Pencil,
};

type ProfileContextHeaderProps = {
  data: ProfileContextData;
  /**
   * True only for a load that the refresh button started, not for one that `onChange` sets off.
   */
  isRefreshing: boolean;
  onRefresh: () => void;
  /** After the stored profile was changed from here. */
  onChange: () => Promise<void>;
  /**
   * The parent loads the stored profile before it opens the editor, so the dialog may come with a
   * delay.
   */
  onEdit: () => void;
  onCheckIn: () => void;
  isOpen: boolean;
  onToggle: () => void;
};

export function ProfileContextHeader({
  data,
  isRefreshing,
  onRefresh,
  onChange,
  onEdit,
  onCheckIn,
  isOpen,
  onToggle,
}: ProfileContextHeaderProps) {
  // `summary` gives one button two roles: it starts the errand when none is running and stops the
  // one that is. The button is disabled while the errand is stopping.
  const { upload, isExporting, exportProfile, summary } = useProfileFiles(onChange);
  return (
    <NodeHeader
      icon={ownValue(STATUS_ICONS, data.status ?? '') ?? Circle}
      title={data.label || 'Profile Context'}
      isBypassed={data.bypassed}
    >
      <div className="flex">
        <NodeIconButton icon={Pencil} label="Edit profile JSON" onClick={onEdit} />
        <NodeIconButton
          icon={RefreshCw}
          label="Refresh profile data"
          isBusy={isRefreshing}
          onClick={onRefresh}
        />
        <NodeIconButton
          icon={ClipboardCheck}
          label="Quick check-in (update dynamic context)"
          onClick={onCheckIn}
        />
        <NodeIconButton icon={Upload} label="Upload profile JSON" onClick={upload} />
        {data.profile && (
          <NodeIconButton
            icon={Download}
            label="Export profile as JSON"
            disabled={isExporting}
            onClick={() => void exportProfile()}
          />
        )}
        {data.profile && (
          <CopyPromptButton
            label="Copy micro context prompt (~250 tokens)"
            copiedLabel="Copied! Paste into any AI assistant."
          />
        )}
        <NodeIconButton
          icon={summary.isRunning ? Square : Sparkles}
          label={summary.isRunning ? 'Stop writing the summary' : 'Generate AI summary'}
          disabled={summary.isStopping}
          onClick={() => void (summary.isRunning ? summary.stop() : summary.start())}
        />
        <NodeIconButton
          icon={isOpen ? ChevronUp : ChevronDown}
          label={isOpen ? 'Hide details' : 'Show details'}
          aria-expanded={isOpen}
          onClick={onToggle}
        />
      </div>
    </NodeHeader>
  );
}
