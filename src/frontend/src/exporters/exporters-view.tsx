import { ArrowRight, DatabaseBackup, Globe, type LucideIcon, SquareTerminal } from 'lucide-react';
import type { ReactNode } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { classNames } from '#lib/ui/class-names.js';
import { Screen } from '#lib/ui/screen.js';
import { openView } from '#lib/window/navigation.js';
import { formatBackupTime } from '#lib/words/format-times.js';
import type { ExportStalenessAnswer } from '#shared/exports/claude-code-export.js';
import type { AutoBackupStatus } from '#shared/exports/data-management.js';
import { describeExportStaleness, type StateLine } from './describe-staleness.js';

type Exporter = {
  view: string;
  title: string;
  icon: LucideIcon;
  look: string;
  brief: string;
  /** Tells more to whom the brief is not enough. */
  description: string;
};

const EXPORTERS: Exporter[] = [
  {
    view: 'exportClaudeCode',
    title: 'Export for Claude Code',
    icon: SquareTerminal,
    look: 'bg-good/15 text-good',
    brief: 'Your coding assistant learns who you are and how you like to work.',
    description:
      'Generate a personalized starter kit for Claude Code: a CLAUDE.md derived from your identity, working style, and approved keystones, plus an MCP snippet that wires up the Kestrelbay External server. Drop-in for ~/.claude/, or save as a portable bundle for a fresh machine.',
  },
  {
    view: 'wayfold',
    title: 'Wayfold',
    icon: Globe,
    look: 'bg-violet/15 text-violet',
    brief: 'Your profile as a text for any other AI, which then knows you from the first word.',
    description:
      'The distilled “who you are” bundle that travels between AI platforms. Generate, edit, and export a wayfold profile that any LLM can read as a system prompt or context primer.',
  },
  {
    view: 'dataManagement',
    title: 'Data Management',
    icon: DatabaseBackup,
    look: 'bg-sun/15 text-sun',
    brief: 'Back up everything that you keep here, and bring it back.',
    description:
      'Full backup and restore for your Kestrelbay data — memories, keystones, notebook pages, decisions, and settings. Use this for migrations between machines or as a periodic safety snapshot.',
  },
];

/** Leads to the screens by which the user's context leaves Kestrelbay. */
export function ExportersView() {
  const { data } = useAnswer<ExportStalenessAnswer>('/api/export/claude-code/staleness');
  const backups = useAnswer<AutoBackupStatus>('/api/data/auto-backup').data;
  const states: Record<string, StateLine | null> = {
    exportClaudeCode: describeExportStaleness(data?.staleness ?? null, data?.lastExport),
    dataManagement: backups && describeBackup(backups),
  };
  return (
    <Screen
      title="Exporters"
      description="Send your Kestrelbay context outward — to other AI platforms, portable bundles, or full data backups. Each exporter has its own page with options and previews."
    >
      {EXPORTERS.map((exporter) => (
        <ExporterCard key={exporter.view} exporter={exporter}>
          {states[exporter.view] && (
            <span className={classNames('font-normal text-sm', states[exporter.view]!.tone)}>
              {states[exporter.view]!.text}
            </span>
          )}
        </ExporterCard>
      ))}
    </Screen>
  );
}

function describeBackup({ lastBackupAt }: AutoBackupStatus): StateLine {
  return lastBackupAt
    ? { text: `Last backup ${formatBackupTime(lastBackupAt)}.`, tone: 'text-good' }
    : { text: 'No backup yet.', tone: 'text-sun' };
}

function ExporterCard({ exporter, children }: { exporter: Exporter; children: ReactNode }) {
  const { view, title, icon: Icon, look, brief, description } = exporter;
  return (
    <section
      aria-label={title}
      className="group relative flex items-center gap-4 rounded-lg border border-line bg-panel p-5 hover:border-line-strong hover:bg-raised"
    >
      <span className={classNames('grid size-10 shrink-0 place-items-center rounded-md', look)}>
        <Icon aria-hidden className="size-5" />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="flex flex-wrap items-baseline gap-x-3 font-semibold text-base">
          {title}
          {children}
        </h2>
        <p className="mt-0.5 text-ink-soft text-sm">{brief}</p>
      </div>
      <button
        type="button"
        aria-label="Open exporter"
        title={description}
        // All of the card is the button.
        className="shrink-0 text-ink-faint outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:outline-sun group-hover:text-ink"
        onClick={() => openView(view)}
      >
        <ArrowRight aria-hidden className="size-5" />
      </button>
    </section>
  );
}
