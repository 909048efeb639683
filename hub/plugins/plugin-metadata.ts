const idForm = /^[\w-]+(\.[\w-]+)*(:[\w-]+(\.[\w-]+)*)?$/;
const versionForm = /^\d+\.\d+\.\d+(-[0-9A-Za-z.-]+)?(\+[0-9A-Za-z.-]+)?$/;

/** Checks a plugin's id, name and version. Errors are only logged; the plugin is registered all the same. */
export function validatePluginMetadata(plugin: { id?: string; name?: string; version?: string }): {
  valid: boolean;
  errors: string[];
} {
  const errors: string[] = [];
  if (!plugin.id) errors.push('Plugin ID is required');
  else if (!idForm.test(plugin.id)) errors.push('Plugin ID must follow format: vendor.plugin-name');
  if (!plugin.name) errors.push('Plugin name is required');
  if (!plugin.version) errors.push('Plugin version is required');
  else if (!versionForm.test(plugin.version)) errors.push('Plugin version must be valid semver (e.g., 1.0.0)');
  return { valid: errors.length === 0, errors };
}
