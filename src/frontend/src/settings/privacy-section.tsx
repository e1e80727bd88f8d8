/*
 * Draws the switch for masking personal data in prompts, and moves it at once instead of waiting
 * for the server. The user's choice covers the stored setting while a save is under way;
 * afterwards it is dropped and the settings prop shows through again.
 */
import { useState } from 'react';
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { More } from '#lib/ui/more.js';
import { Switch } from '#lib/ui/switch.js';
import { saveSetting } from './save-setting.js';
import type { ShownSettings } from './settings-state.js';

type PrivacySectionProps = { settings: ShownSettings; setStatus: (status: string) => void };

export function PrivacySection({ settings, setStatus }: PrivacySectionProps) {
  // Null means that no choice is pending. False is a real choice, which is why the line below uses
  // ?? and not ||.
  const [chosen, setChosen] = useState<boolean | null>(null);
  const redactPII = chosen ?? settings.privacy.redactPII;

  const change = async (redactPII: boolean) => {
    setChosen(redactPII);
    setStatus('Saving privacy…');
    await saveSetting({ privacy: { redactPII } }, { success: 'Privacy setting saved' });
    // Clears only its own choice. If the user picks true and then false, the end of the first save
    // finds false and leaves it, and the second save clears it. After a failed save the switch
    // falls back to the stored value.
    setChosen((now) => (now === redactPII ? null : now));
  };

  return (
    <Card title="Privacy">
      <div className="flex flex-col gap-4">
        <Switch
          label="Redact PII before sending prompts to LLMs (emails and likely person names). URLs and company names are preserved."
          hint="Cloud models then read a mask in place of e-mail addresses. Of names, only a few are masked, such as one after the word Author or From. A name in a sentence is sent as you wrote it, and so are pictures."
          isOn={redactPII}
          onChange={change}
        />
        <More label="What other programs hear">
          Coding assistants and other AI programs are never told of the projects and notebook folders that you
          keep from them; your own chats still know these. The same holds for keystones, with one exception: a
          program that asks WFP, Kestrelbay's protocol for other programs, with{' '}
          <Code>include_sensitive=1</Code> also gets keystones that you keep from the others. An answer that
          repeats a private fact is kept from them, too, as long as it uses the same words. One that puts it
          differently is not recognised: right-click it on the canvas and choose Keep from other programs.
        </More>
      </div>
    </Card>
  );
}
