/*
 * Shows the stored profile with sections to export it, generate it, go back to earlier versions
 * and edit it by hand. The outcome of one query decides what appears: a loading state, an error
 * with a retry, an invitation to fill in an empty profile, or the sections. Each section folds on
 * its own and remembers only what the user did with it.
 */
import { Globe, History, Package, SquarePen, WandSparkles } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { isTold, useStoredProfile } from './editor/use-profile-editor.js';
import { WayfoldEditor } from './editor/wayfold-editor.js';
import { AutoGenerate } from './generate/auto-generate.js';
import { ProfileHistoryPanel } from './history/profile-history-panel.js';
import { ContextPackageExport } from './package/context-package-export.js';

/** The profile as something to take along: what other AI programs are given, and what it was before. */
export function WayfoldView() {
  const { data: profile, error, refetch } = useStoredProfile();
  // A profile that has not arrived is not an empty one. Without the first check, the invitation to
  // fill it in would show during loading and after a failure.
  const isEmpty = profile !== undefined && !isTold(profile);
  // After a failed load, generating and the history stay within reach below the error, the latter
  // with `{}` as the profile, while export and editor need a real one. If there is a profile as
  // well as an error, the sections stay and only `Screen` is told of the error.
  return (
    <Screen
      title="Wayfold"
      answers={[{ data: profile, error: error?.message, reload: refetch }]}
      description={
        isEmpty
          ? 'Your context profile helps AI understand who you are, how you work, and what matters to you. Generate it automatically, edit it by hand, and export it as a portable bundle you can paste into other AI platforms — all in one place.'
          : 'Your profile to take along: paste it into another AI, and it knows you from the first word.'
      }
      onBack={() => openView('exporters')}
      backLabel="Back to Exporters"
    >
      {!profile && !error && <LoadingState label="Loading profile…" />}
      {!profile && error && (
        <ErrorState
          title="Your profile could not be loaded"
          message={`Load failed: ${error.message}`}
          onRetry={() => void refetch()}
        />
      )}
      {isEmpty && (
        <EmptyState
          icon={<Globe />}
          title="Your profile says little about you yet"
          hint="Once it tells how you work and what matters to you, you can copy it from here into any other AI."
          action={
            <Button look="primary" size="large" onClick={() => openView('contextProfile')}>
              Fill in my profile
            </Button>
          }
        />
      )}
      {(profile || error) && (
        <div className="flex flex-col gap-2">
          {profile && (
            <WayfoldSection
              title="Export Context Package"
              subtitle="Download a portable bundle"
              icon={<Package />}
              isOpenAtFirst={!isEmpty}
            >
              <ContextPackageExport profile={profile} />
            </WayfoldSection>
          )}
          <WayfoldSection
            title="Auto-Generate"
            subtitle="Synthesize from memories + user-owned data"
            icon={<WandSparkles />}
          >
            <AutoGenerate />
          </WayfoldSection>
          <WayfoldSection
            title="Version History"
            subtitle="Up to 3 archived snapshots (rollback or compare)"
            icon={<History />}
          >
            <ProfileHistoryPanel profile={profile ?? {}} />
          </WayfoldSection>
          {profile && (
            <WayfoldSection
              title="Profile Editor"
              subtitle="Review and hand-edit each field"
              icon={<SquarePen />}
            >
              <WayfoldEditor profile={profile} />
            </WayfoldSection>
          )}
        </div>
      )}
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
  // Null means that the user has not touched the section, so it follows `isOpenAtFirst` even when
  // that changes: the export section opens by itself once an empty profile is filled. After a
  // click the user's choice holds, since `??` gives way only for null and undefined, and a stored
  // `false` keeps the section closed.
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
