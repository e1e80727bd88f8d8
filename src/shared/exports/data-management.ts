// The answers of the routes under `/api/data`.

/** A kind of data that can be exported and backed up. */
export type DataCategory = {
  id: string;
  label: string;
  description: string;
  fileCount: number;
  sizeBytes: number;
  /** What a backup also takes along for it out of other categories, where those are not chosen. */
  companions: { categoryId: string; fileCount: number; sizeBytes: number }[];
};

/** The settings belong to the computer: a backup of nothing else cannot become a profile. */
export const SETTINGS_CATEGORY = 'settings';

/** The body of `POST /api/data/export`, which answers the backup itself. Without a profile it is of the active one. */
export type DataExportRequest = { categories: string[]; profileId?: string };

export type AutoBackupConfig = {
  enabled: boolean;
  intervalDays: number;
  /** The local time of day. */
  hour: number;
  minute: number;
  retentionEnabled: boolean;
  retentionCount: number;
  categories: string[];
  /** Empty for the default folder. */
  customDir: string;
};

export type BackupFile = {
  name: string;
  /** Absolute. */
  path: string;
  sizeBytes: number;
  /** In milliseconds since 1970. */
  mtime: number;
};

export type AutoBackupStatus = AutoBackupConfig & {
  /** ISO time at which the last backup was complete. */
  lastBackupAt: string | null;
  lastBackupError: string | null;
  /** The folder of this profile's backups. */
  backupDir: string;
  defaultDir: string;
  nextScheduledAt: string | null;
  /** Newest first. */
  backups: BackupFile[];
  /** AI partners of the profile, whose memories go into backups of their own. */
  partners: { id: string; name: string }[];
};

export type BackupNowAnswer = {
  success: true;
  fileName: string;
  sizeBytes: number;
  fileCount: number;
  backupDir: string;
  prunedCount: number;
  /** Why no old backup was looked at; null when they were. */
  retentionSkipped: string | null;
  /** How many old backups were kept because they could not be proven to be the application's own. */
  retentionKeptUnprovable: number;
  backups: BackupFile[];
};
