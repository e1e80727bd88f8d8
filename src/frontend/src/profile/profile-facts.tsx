import { SquarePen } from 'lucide-react';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { KeyValues } from '../lib/ui/key-values.js';
import { useProfileFacts } from './editor/use-profile-editor.js';

/** What the profile says by now, in short. Nothing shows while it is empty. */
export function ProfileFacts() {
  const facts = useProfileFacts();
  if (facts.length === 0) return null;
  return (
    <Card
      title="Your profile"
      actions={
        <Button size="small" onClick={() => openView('wayfold')}>
          <SquarePen /> Edit in Wayfold
        </Button>
      }
    >
      <KeyValues entries={facts} />
    </Card>
  );
}
