import { ArrowRight, DatabaseBackup, Globe, type LucideIcon, SquareTerminal } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ExportStalenessAnswer } from '../../../shared/claude-code-export.js';
import { classNames } from '../lib/class-names.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Screen } from '../lib/ui/screen.js';
import { useAnswer } from '../lib/use-answer.js';
import { describeExportStaleness } from './describe-staleness.js';

type Exporter = { view: string; title: string; icon: LucideIcon; look: string; description: string };

const EXPORTERS: Exporter[] = [
  {
    view: 'exportClaudeCode',
    title: 'Export for Claude Code',
    icon: SquareTerminal,
    look: 'bg-good/15 text-good',
    description:
      'Generate a personalized starter kit for Claude Code: a CLAUDE.md derived from your identity, working style, and approved keystones, plus an MCP snippet that wires up the Kestrelbay External server. Drop-in for ~/.claude/, or save as a portable bundle for a fresh machine.',
  },
  {
    view: 'wayfold',
    title: 'Wayfold',
    icon: Globe,
    look: 'bg-violet/15 text-violet',
    description:
      'The distilled “who you are” bundle that travels between AI platforms. Generate, edit, and export a wayfold profile that any LLM can read as a system prompt or context primer.',
  },
  {
    view: 'dataManagement',
    title: 'Data Management',
    icon: DatabaseBackup,
    look: 'bg-sun/15 text-sun',
    description:
      'Full backup and restore for your Kestrelbay data — memories, keystones, notebook pages, decisions, and settings. Use this for migrations between machines or as a periodic safety snapshot.',
  },
];

/** Leads to the screens by which the user's context leaves Kestrelbay. */
export function ExportersView() {
  const { data } = useAnswer<ExportStalenessAnswer>('/api/export/claude-code/staleness');
  const staleness = describeExportStaleness(data?.staleness ?? null);
  return (
    <Screen
      title="Exporters"
      description="Send your Kestrelbay context outward — to other AI platforms, portable bundles, or full data backups. Each exporter has its own page with options and previews."
      onBack={() => openView('home')}
    >
      {EXPORTERS.map((exporter) => (
        <ExporterCard key={exporter.view} exporter={exporter}>
          {exporter.view === 'exportClaudeCode' && staleness && (
            <p className={classNames('text-sm', staleness.tone)}>{staleness.text}</p>
          )}
        </ExporterCard>
      ))}
    </Screen>
  );
}

function ExporterCard({ exporter, children }: { exporter: Exporter; children: ReactNode }) {
  const { view, title, icon: Icon, look, description } = exporter;
  return (
    <section
      aria-label={title}
      className="relative flex gap-4 rounded-lg border border-line bg-panel p-5 hover:border-line-strong"
    >
      <span className={classNames('grid size-10 shrink-0 place-items-center rounded-md', look)}>
        <Icon aria-hidden className="size-5" />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="font-semibold text-base">{title}</h2>
        {children}
        <p className="mt-1 text-ink-soft text-sm">{description}</p>
        <Button
          look="quiet"
          size="small"
          // All of the card is the button.
          className="mt-3 -ml-2 after:absolute after:inset-0"
          onClick={() => openView(view)}
        >
          Open exporter <ArrowRight />
        </Button>
      </div>
    </section>
  );
}
