import { History, MessageCircleQuestionMark, Package, SquarePen, WandSparkles } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Disclosure } from '../lib/ui/disclosure.js';
import { Screen } from '../lib/ui/screen.js';
import { useHasProfile } from './editor/use-profile-editor.js';
import { WayfoldEditor } from './editor/wayfold-editor.js';
import { useAnalyzeProvider } from './generate/analyze-providers.js';
import { AutoGenerate } from './generate/auto-generate.js';
import { useSummaryRun } from './generate/use-summary-run.js';
import { ProfileHistoryPanel } from './history/profile-history-panel.js';
import { ContextPackageExport } from './package/context-package-export.js';

/** All that can be done with the profile as a text that belongs to the user: write, correct, restore and hand it on. */
export function WayfoldView() {
  const [sources, setSources] = useState({ includeKeystones: false, includeTimeline: false });
  // Kept here, as closing the section must not lose what a model took a minute to write.
  const providers = useAnalyzeProvider();
  const run = useSummaryRun();
  const hasProfile = useHasProfile();
  const [firstOpen, setFirstOpen] = useState<'generate' | 'editor' | null>(null);
  // Decided once: a profile that is generated here must not close the section that shows it.
  if (firstOpen === null && hasProfile !== null) setFirstOpen(hasProfile ? 'editor' : 'generate');
  return (
    <Screen
      title="Wayfold"
      description="Your context profile helps AI understand who you are, how you work, and what matters to you. Generate it automatically, edit it by hand, and export it as a portable bundle you can paste into other AI platforms — all in one place."
      onBack={() => openView('exporters')}
      backLabel="Back to Exporters"
      actions={
        <Button look="quiet" onClick={() => openView('contextProfile')}>
          <MessageCircleQuestionMark /> Guided questions
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        <WayfoldSection
          title="Auto-Generate"
          subtitle="Synthesize from memories + user-owned data"
          icon={<WandSparkles />}
          isOpenAtFirst={firstOpen === 'generate'}
        >
          <AutoGenerate providers={providers} run={run} sources={sources} onSourcesChange={setSources} />
        </WayfoldSection>
        <WayfoldSection
          title="Version History"
          subtitle="Up to 3 archived snapshots (rollback or compare)"
          icon={<History />}
        >
          <ProfileHistoryPanel />
        </WayfoldSection>
        <WayfoldSection
          title="Profile Editor"
          subtitle="Review and hand-edit each field"
          icon={<SquarePen />}
          isOpenAtFirst={firstOpen === 'editor'}
        >
          <WayfoldEditor sources={sources} />
        </WayfoldSection>
        <WayfoldSection
          title="Export Context Package"
          subtitle="Download a portable bundle"
          icon={<Package />}
        >
          <ContextPackageExport />
        </WayfoldSection>
      </div>
    </Screen>
  );
}

type WayfoldSectionProps = {
  title: string;
  subtitle: string;
  icon: ReactNode;
  /** Until the user opens or closes it. */
  isOpenAtFirst?: boolean;
  children: ReactNode;
};

function WayfoldSection({ title, subtitle, icon, isOpenAtFirst = false, children }: WayfoldSectionProps) {
  const [isOpen, setIsOpen] = useState<boolean | null>(null);
  return (
    <Disclosure
      title={title}
      description={subtitle}
      icon={icon}
      isOpen={isOpen ?? isOpenAtFirst}
      onToggle={setIsOpen}
    >
      {children}
    </Disclosure>
  );
}
