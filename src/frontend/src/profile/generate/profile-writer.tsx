import { Button } from '#lib/ui/button.js';
import { Folded } from '#lib/ui/folded.js';
import { openView } from '#lib/window/navigation.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import { TextBox } from '../text-box.js';
import { AnalysisSources } from './analysis-sources.js';
import type { useAnalyzeProvider } from './analyze-providers.js';
import { GenerateButton } from './generate-button.js';
import { GeneratedPortrait } from './generated-portrait.js';
import { PROFILE_GENERATION_STEPS } from './generation-steps.js';
import { ProfileProviderPicker } from './provider-picker.js';
import { StepList } from './step-list.js';
import type { Generation } from './use-generation.js';

type ProfileWriterProps = {
  generation: Generation;
  providers: ReturnType<typeof useAnalyzeProvider>;
  stats: MemoryStats | null;
  /** The first thing to do on its screen. */
  isMain: boolean;
};

/** Has a model write the profile, and tells step by step how far it is. */
export function ProfileWriter({ generation, providers, stats, isMain }: ProfileWriterProps) {
  const { generated, setIsPromoted } = generation;
  const { provider, choose, availability } = providers;
  return (
    <div className="flex flex-col items-start gap-4">
      <p className="text-ink-soft">
        A model reads a sample of your memories and writes down who you are. What you have filled in yourself
        stays.
      </p>
      <ProfileProviderPicker provider={provider} onChange={choose} availability={availability} />
      <GenerateButton generation={generation} providers={providers} isMain={isMain} />
      {stats?.liveEntries === 0 && (
        <p className="text-ink-soft text-sm">
          There is little to read yet.{' '}
          <Button size="small" className="ml-1" onClick={() => openView('ingestion')}>
            Bring in old chats
          </Button>
        </p>
      )}
      <StepList generation={generation} memories={stats?.liveEntries ?? 0} />
      {generated?.summary && !generated.canonicalPromotion.promoted && (
        <GeneratedPortrait generated={generated} onSaved={setIsPromoted} />
      )}
      <div className="w-full">
        <Folded label="What it reads">
          <p className="text-ink-faint text-sm">
            Click the button to have Kestrelbay scan a random sampling of your conversation history and
            memories to build an automatic profile of who you are, how you work, and what matters to you (with
            a sampling of your memories sent to an LLM via API for analysis). This provides a basic one-click
            personalization starting point — but note that it won't have much to pull from until you've
            imported some conversation sources, or spent some time chatting in the app across different
            projects.
          </p>
          <p className="text-ink-faint text-sm">
            {PROFILE_GENERATION_STEPS.map(({ name }) => name).join(' → ')}
          </p>
          <AnalysisSources />
          {generated?.rawData && (
            <div>
              <p className="mb-1.5 text-ink-soft text-sm">Raw Data Packet Sent to LLM:</p>
              <TextBox label="Raw data packet" text={generated.rawData} isSmall isRaw />
            </div>
          )}
        </Folded>
      </div>
    </div>
  );
}
