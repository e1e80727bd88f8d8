import { type ReactNode, useCallback, useState } from 'react';
import { isBuilt } from '../lib/features.js';
import type { ShowToast } from '../lib/toast.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { LoadingState } from '../lib/ui/states.js';
import { useAnswer } from '../lib/use-answer.js';
import { raise } from '../lib/window-events.js';
import { DeveloperSection } from './developer-section.js';
import { FlowsSection } from './flows-section.js';
import { LumoraSection } from './lumora-section.js';
import { NetworkSection } from './network-section.js';
import { PrivacySection } from './privacy-section.js';
import { ProfileSection, type UserProfile } from './profile-section.js';
import { RecallSection } from './recall-section.js';
import { StatusLine } from './status-line.js';
import { UpdatesSection } from './updates-section.js';
import { useSettings } from './use-settings.js';

export function SettingsView({ showToast }: { showToast: ShowToast }) {
  const [status, setStatus] = useState<string | null>(null);
  const notify: ShowToast = useCallback(
    (message, durationMs) => {
      setStatus(null);
      showToast(message, durationMs);
    },
    [showToast],
  );
  const { settings, isLoading, error, load, show, save } = useSettings({ notify, setStatus });
  const profile = useAnswer<UserProfile>('/api/user-profile');
  const shared = { settings, save, notify, setStatus };

  if (isLoading || profile.isLoading) {
    return (
      <Screen title="Settings">
        <LoadingState />
      </Screen>
    );
  }
  return (
    <Screen title="Settings">
      {error && (
        <Failure retry={load}>
          Your settings could not be read, so this page shows the defaults. {error}
        </Failure>
      )}
      {profile.data ? (
        <ProfileSection profile={profile.data} notify={notify} setStatus={setStatus} />
      ) : (
        <Card title="User Profile">
          <Failure retry={profile.reload}>Error: {profile.error}</Failure>
        </Card>
      )}
      <Card title="API Keys">
        <div className="flex items-center justify-between gap-6">
          <p className="text-ink-soft text-sm">
            API keys, model selection, and connection testing have moved to the API Providers page.
          </p>
          <Button onClick={() => raise('kestrelbay:switch-view', { view: 'apiProviders' })}>
            Manage API Providers
          </Button>
        </div>
      </Card>
      <PrivacySection {...shared} />
      <RecallSection {...shared} />
      <FlowsSection />
      <UpdatesSection {...shared} />
      <NetworkSection {...shared} />
      {isBuilt('lumoraChat') && <LumoraSection {...shared} />}
      <DeveloperSection {...shared} show={show} />
      <StatusLine text={status} />
    </Screen>
  );
}

function Failure({ retry, children }: { retry: () => void; children: ReactNode }) {
  const action = (
    <Button size="small" onClick={retry}>
      Try again
    </Button>
  );
  return (
    <Notice tone="bad" action={action}>
      {children}
    </Notice>
  );
}
