import { Badge } from '#lib/ui/badge.js';
import { Card } from '#lib/ui/card.js';
import { EmptyState } from '#lib/ui/states.js';
import type { WorldModel } from '#shared/notebook/book-club.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { linesOf } from './book-texts.js';
import { LineSection, TextSection } from './text-section.js';

/** What the story is about, as far as Lumora has read. */
export function WorldModelTab({ model }: { model: WorldModel | null }) {
  if (!model) return <EmptyState title="No world model yet — capture a page to begin." />;
  const characters = Object.entries(recordOf(model.characters));
  const themes = linesOf(model.themes);
  const questions = linesOf(model.open_questions);
  const setting = textOf(model.setting);
  const voice = textOf(model.narrative_voice);
  return (
    <Card label="World model">
      <div className="flex flex-col gap-5">
        {(setting || voice) && (
          <div>
            {setting && <p className="text-lg">Setting: {setting}</p>}
            {voice && <p className="text-ink-faint text-sm">Voice: {voice}</p>}
          </div>
        )}
        {characters.length > 0 && (
          <TextSection title="Characters">
            {characters.map(([name, description]) => (
              <p key={name}>
                <strong className="font-medium text-ink">{name}</strong> — {textOf(description)}
              </p>
            ))}
          </TextSection>
        )}
        <LineSection title="Active threads" lines={linesOf(model.threads)} />
        {themes.length > 0 && (
          <TextSection title="Themes">
            <span className="flex flex-wrap gap-1.5">
              {themes.map((theme) => (
                <Badge key={theme}>{theme}</Badge>
              ))}
            </span>
          </TextSection>
        )}
        <LineSection title={`Open questions (${questions.length})`} lines={questions} mark="?" />
      </div>
    </Card>
  );
}
