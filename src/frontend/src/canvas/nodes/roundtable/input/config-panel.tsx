import { Badge } from '#lib/ui/badge.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { SYNTHESIS_DEPTHS, SYNTHESIS_MODES, TOOL_USE_NOTE } from './config-options.js';
import { FollowUpField } from './follow-up-field.js';
import { OptionChoice } from './option-choice.js';
import { ParticipantChoice } from './participant-choice.js';
import type { Availability } from './participants.js';
import { countFollowUps, type StoredConfig, withFollowUps } from './roundtable-config.js';

type ConfigPanelProps = {
  config: StoredConfig;
  onChange: (changes: Partial<StoredConfig>) => void;
  availability: Availability;
};

/** Who takes part in a roundtable, and how it goes. Changes count from the next message on. */
export function ConfigPanel({ config, onChange, availability }: ConfigPanelProps) {
  return (
    <section
      aria-label="Roundtable Configuration"
      className="nodrag flex shrink-0 cursor-default flex-col gap-3 border-line border-t px-3 py-2.5 text-sm"
    >
      <h4 className="font-medium text-ink-soft">Roundtable Configuration</h4>
      <ParticipantChoice config={config} onChange={onChange} availability={availability} />
      <OptionChoice
        label="Synthesis Depth:"
        options={SYNTHESIS_DEPTHS}
        value={config.synthesisDepth}
        onChange={(synthesisDepth) => onChange({ synthesisDepth })}
      />
      <OptionChoice
        label="Synthesis mode:"
        options={SYNTHESIS_MODES}
        value={config.synthesisMode}
        onChange={(synthesisMode) => onChange({ synthesisMode })}
      />
      <div className="flex items-start gap-6">
        <FollowUpField count={countFollowUps(config)} onChange={(count) => onChange(withFollowUps(count))} />
        <Checkbox
          label={
            <>
              Allow tool use <Badge tone="good">Recommended</Badge>
            </>
          }
          hint={TOOL_USE_NOTE}
          isChecked={config.toolMode === 'prefer'}
          onChange={(isAllowed) => onChange({ toolMode: isAllowed ? 'prefer' : 'none' })}
          className="w-0 flex-1"
        />
      </div>
    </section>
  );
}
