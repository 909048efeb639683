/**
 * Defines an error that carries a code and a plugin's id beside its message, with a factory for a
 * plugin that failed to initialize.
 */
export const PluginErrorCode = {
  INITIALIZATION_FAILED: 'INITIALIZATION_FAILED',
  PLUGIN_ALREADY_REGISTERED: 'PLUGIN_ALREADY_REGISTERED',
} as const;

export class PluginError extends Error {
  override readonly name = 'PluginError';
  readonly code: string;
  readonly pluginId: string;

  constructor(code: string, message: string, pluginId: string, cause?: unknown) {
    // A cause that isn't an `Error`, such as a thrown string, is dropped.
    super(message, cause instanceof Error ? { cause } : undefined);
    this.code = code;
    this.pluginId = pluginId;
  }

  static initializationFailed(pluginId: string, cause: unknown): PluginError {
    return new PluginError(
      PluginErrorCode.INITIALIZATION_FAILED,
      `Failed to initialize plugin: ${pluginId}`,
      pluginId,
      cause,
    );
  }
}
