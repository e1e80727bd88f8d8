import { useEffect, useState } from 'react';
import { useAnswer, useFirstLoad } from '#lib/server/use-answer.js';
import { useSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { useToasts } from '#lib/window/toast.js';
import type { UserIdentity } from '#shared/profile/user-profile.js';
import { DeveloperSection } from './developer-section.js';
import { FlowsSection } from './flows-section.js';
import { LumoraSection } from './lumora-section.js';
import { NetworkSection } from './network-section.js';
import { PrivacySection } from './privacy-section.js';
import { ProfileSection } from './profile-section.js';
import { RecallSection } from './recall-section.js';
import { SettingSections } from './setting-sections.js';
import { DEFAULT_SETTINGS } from './settings-state.js';
import { StatusLine } from './status-line.js';
import { UpdatesSection } from './updates-section.js';

const SUMMARY_LEFT =
  'Conversation diagnostics are off, but an old summary could not be erased. Close programs using the logs folder and try Stop and erase again.';

export function SettingsView() {
  const { data, error, isLoading, reload } = useSettings();
  const settings = data ?? DEFAULT_SETTINGS;
  const profile = useAnswer<UserIdentity>('/api/user-profile');
  const [status, setStatus] = useState<string | null>(null);

  const isSummaryLeft = Boolean(data?.diagnosticsCleanupErrors);
  useEffect(() => {
    if (isSummaryLeft) setStatus(SUMMARY_LEFT);
  }, [isSummaryLeft]);
  const latestToast = useToasts().at(-1);
  useEffect(() => {
    if (latestToast) setStatus(null);
  }, [latestToast]);

  if (useFirstLoad(isLoading || profile.isLoading)) {
    return (
      <Screen title="Settings">
        <LoadingState />
      </Screen>
    );
  }

  const sections = [
    {
      title: 'User Profile',
      content: profile.data ? (
        <ProfileSection profile={profile.data} setStatus={setStatus} />
      ) : (
        <Card title="User Profile">
          <RetryNotice onRetry={profile.reload}>Error: {profile.error}</RetryNotice>
        </Card>
      ),
    },
    { title: 'API Keys', content: <KeysSection /> },
    { title: 'Privacy', content: <PrivacySection settings={settings} setStatus={setStatus} /> },
    { title: 'Memory & Recall', content: <RecallSection settings={settings} /> },
    { title: 'Flows', content: <FlowsSection /> },
    { title: 'Updates', content: <UpdatesSection settings={settings} /> },
    { title: 'Network', content: <NetworkSection settings={settings} /> },
    { title: 'Lumora', content: <LumoraSection settings={settings} /> },
    { title: 'Developer', content: <DeveloperSection settings={settings} /> },
  ];
  return (
    <Screen title="Settings" answers={[{ data, error, reload }, profile]}>
      {!data && (
        <RetryNotice onRetry={reload}>
          Your settings could not be read, so this page shows the defaults. {error}
        </RetryNotice>
      )}
      <SettingSections sections={sections} />
      <StatusLine text={status} />
    </Screen>
  );
}

function KeysSection() {
  return (
    <Card
      title="API Keys"
      description="API keys, model selection, and connection testing have moved to the API Providers page."
      actions={<Button onClick={() => openView('apiProviders')}>Manage API Providers</Button>}
    />
  );
}
