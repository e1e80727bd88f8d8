import { useState } from 'react';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { Checkbox } from '../lib/ui/checkbox.js';
import { saveSetting } from './save-setting.js';
import type { ShownSettings } from './settings-state.js';

type PrivacySectionProps = { settings: ShownSettings; setStatus: (status: string) => void };

export function PrivacySection({ settings, setStatus }: PrivacySectionProps) {
  const [chosen, setChosen] = useState<boolean | null>(null);
  const redactPII = chosen ?? settings.privacy.redactPII;

  const submit = async () => {
    setStatus('Saving privacy…');
    await saveSetting({ privacy: { redactPII } }, { success: 'Privacy setting saved' });
    setChosen((now) => (now === redactPII ? null : now));
  };

  return (
    <Card title="Privacy">
      <div className="flex flex-col items-start gap-4">
        <Checkbox
          label="Redact PII before sending prompts to LLMs (emails and likely person names). URLs and company names are preserved."
          isChecked={redactPII}
          onChange={setChosen}
        />
        <Button onClick={submit}>Save Privacy Settings</Button>
      </div>
    </Card>
  );
}
