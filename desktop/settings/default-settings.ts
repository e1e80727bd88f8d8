import { join } from 'node:path';
import { mapProviderFields } from '#shared/models/catalog.js';
import type { SettingsWithDefault } from './settings-values.js';

export function createDefaultSettings(dataRoot: string): SettingsWithDefault {
  return {
    setupCompleted: false,
    projectsPath: join(dataRoot, 'projects'),
    memoryPath: join(dataRoot, 'memories'),
    codebasePath: '',

    ...mapProviderFields('ApiKey', () => ''),
    tavilyApiKey: '',
    semrushApiKey: '',

    chatModel: 'claude-sonnet-4-6',
    ...mapProviderFields('Model', ({ defaultModel }) => defaultModel),

    redactPII: false,
    developerLogsEnabled: false,
    diagnosticsConsent: { enabled: false, expiresAt: null },
    anthropicShowThinking: false,
    anthropicThinkingInMemorySearch: false,
    lumoraChatOpenOnStartup: true,

    lumoraLocalBaseModel: '',
    localModelTools: [
      'memory-search',
      'keystone-propose',
      'keystone-list',
      'web-search',
      'fs-list',
      'fs-read',
      'write_file_content',
      'create_directory',
      'topic-propose',
      'list-available-tools',
    ],

    autoProcessOnStartup: true,
    backgroundCloudConsent: false,
    scheduledTasksExecutionEnabled: false,
    nightlyScheduleEnabled: true,
    nightlyScheduleHour: 2,
    nightlyScheduleMinute: 15,
    keystoneMinerEnabled: false,
    keystoneMinerIntervalDays: 14,
    keystoneMinerLastScanAt: null,
    keystoneMinerLastResults: 0,
    keystoneMinerMaxProposals: 5,
    distillationEnabled: false,
    distillationIntervalDays: 30,
    distillationMinMemories: 50,
    distillationMaxClusters: 10,
    distillationLastRunAt: null,

    ccAutoImportEnabled: true,
    ccAutoImportMinMessages: 8,
    cursorAutoImportEnabled: true,
    cursorAutoImportDeferToNightly: true,
    cursorAutoImportAllowedProfiles: [],

    partnerships: [],
    autoUpdateEnabled: true,
    autoUpdateLastCheckAt: null,
    lanBindEnabled: false,
    userDateOfBirth: null,
    timelineScanLastRunAt: null,
    timelineScanMinConfidence: 0.5,
  };
}
