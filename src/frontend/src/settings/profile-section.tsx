import { type FormEvent, useState } from 'react';
import { sendJson } from '../lib/api.js';
import type { ShowToast } from '../lib/toast.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { TextField } from '../lib/ui/field.js';

export type UserProfile = { name: string; profession: string };

type ProfileSectionProps = {
  profile: UserProfile;
  notify: ShowToast;
  setStatus: (status: string | null) => void;
};

export function ProfileSection({ profile, notify, setStatus }: ProfileSectionProps) {
  const [name, setName] = useState(profile.name);
  const [profession, setProfession] = useState(profile.profession);

  const save = async (event: FormEvent) => {
    event.preventDefault();
    if (!name.trim()) {
      notify('Please enter your name first');
      return;
    }
    setStatus('Saving user profile...');
    try {
      await sendJson('POST', '/api/user-profile', { name: name.trim(), profession: profession.trim() });
      notify('User profile saved successfully!');
    } catch (error) {
      console.error('Save user profile failed:', error);
      notify('Failed to save user profile');
    }
  };

  return (
    <Card title="User Profile">
      <form onSubmit={save} className="flex flex-col items-start gap-4">
        <div className="grid w-full grid-cols-2 gap-4">
          <TextField
            label="Your Name *"
            placeholder="e.g., Alex Smith"
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
          <TextField
            label="Profession"
            placeholder="e.g., Software Developer"
            value={profession}
            onChange={(event) => setProfession(event.target.value)}
          />
        </div>
        <Button type="submit" disabled={!name.trim()}>
          Save Profile
        </Button>
      </form>
    </Card>
  );
}
