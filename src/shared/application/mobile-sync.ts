/** What `POST /api/sync/pair/begin` answers: everything that the phone has to read off the screen. */
export type PairingOffer = PairingStart & {
  qrPayload: PairingQrPayload;
  /** Null when the picture could not be drawn. */
  qrDataUrl: string | null;
  lan: SyncLanStatus;
};

export type PairingStart = {
  /** With this code, one phone can be paired. */
  code: string;
  /** 32 bytes in Base64. */
  syncKey: string;
  profileId: string;
  protocolVersion: number;
  expiresAt: string;
};

/** What the QR code holds. The program on the phone reads it, so its members and their order stay as they are. */
export type PairingQrPayload = {
  v: 1;
  t: 'kbmo-pair';
  hosts: string[];
  port: number;
  profileId: string;
  code: string;
  syncKey: string;
  expiresAt: string;
};

export type SyncLanStatus = {
  running: boolean;
  /** What the user wants, also when it could not be started. */
  enabled: boolean;
  port: number;
  /** The last start failed since another program uses the port. */
  isPortTaken: boolean;
  /** The addresses that this computer has in its networks. */
  addresses: string[];
};

/** `GET` and `POST /api/sync/lan` */
export type SyncLanAnswer = Partial<SyncLanStatus> & { available: boolean; running: boolean };

/** The body of `POST /api/sync/lan`. */
export type SyncLanChange = {
  enabled: boolean;
  /** Takes the next free port for phones from now on, since another program uses the present one. */
  onOtherPort?: boolean;
};

/** `GET` and `POST /api/sync/send-keys` */
export type SendKeysAnswer = { enabled: boolean };

/** `GET /api/sync/devices` */
export type SyncDeviceList = {
  devices: ListedDevice[];
  /** What is known of their progress is lost: none of them can sync before `POST /api/sync/begin-anew`. */
  isStateDamaged?: boolean;
};

export type ListedDevice = {
  deviceId: string;
  name: string;
  profileId: string | null;
  pairedAt: string;
  lastSyncAt: string | null;
  /** When provider keys last went to it. */
  keysDeliveredAt: string | null;
  /** Such a device stays in the list, and never syncs again. */
  revoked: boolean;
  ackedSeq: number;
  appliedDeviceSeq: number;
};
