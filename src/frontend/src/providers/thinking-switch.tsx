import { useEffect, useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { getJson, sendJson } from '../lib/api.js';
import type { ShowToast } from '../lib/toast.js';
import { Switch } from '../lib/ui/switch.js';

export function ThinkingSwitch({ showToast }: { showToast: ShowToast }) {
  const [isOn, setIsOn] = useState(false);

  useEffect(() => {
    getJson<{ anthropicShowThinking?: unknown }>('/api/settings').then(
      ({ anthropicShowThinking }) => setIsOn(anthropicShowThinking === true),
      (error) => showToast(errorMessage(error)),
    );
  }, [showToast]);

  const change = async (anthropicShowThinking: boolean) => {
    setIsOn(anthropicShowThinking);
    try {
      await sendJson('POST', '/api/settings', { anthropicShowThinking });
    } catch (error) {
      setIsOn(!anthropicShowThinking);
      showToast(errorMessage(error), 5000);
    }
  };

  return (
    <div className="mt-1 border-line border-t pt-3">
      <Switch
        label="Show model thinking"
        hint={
          <>
            Streams Claude's summarized reasoning into the Global Lumora chat and canvas Claude replies as a
            collapsible block. On Claude Fable this costs nothing extra: it already thinks on every reply, and
            summaries are not billed. On Opus 4.6+ and Sonnet 4.6 it <span className="text-sun">enables</span>{' '}
            adaptive thinking, which adds output-token cost and some latency. No effect on older models.
          </>
        }
        isOn={isOn}
        onChange={change}
      />
    </div>
  );
}
