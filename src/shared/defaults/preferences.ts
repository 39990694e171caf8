/** The profile's schema takes its defaults from here; pages use them until a profile is loaded. */
export const DEFAULT_PREFERENCES = {
  mainLrStrip: 'main.1',
  monoStrip: 'main.2',
  meterFps: 30,
  stripWidth: 88,
  mixerBankSize: 16,
  confirmSceneRecall: true,
  faderFineRatio: 0.25,
  showLatency: true,
  touchMode: 'auto',
  autoConnectLast: true,
  autoReconnectLost: false,
  logLevel: 'info',
  logOscTraffic: false,
} as const
