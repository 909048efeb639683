import { RoomPermission } from '#common';

const { Edit, Host, View } = RoomPermission;

/** The rights of a member in a room. */
export interface Role {
  readonly id: string;
  readonly permission: RoomPermission;
  /** Whether she has opened the room. */
  readonly isOwner: boolean;
  /** Whether she became the host because there was none. She hands over when the owner comes. */
  readonly isDeputy?: boolean;
}

/**
 * The rules for the roles in a room. There is at most one host, and always one while an owner is here. Nobody can
 * forbid an owner to draw. Each function returns the roles of all members afterwards.
 */
export const rolesAfter = {
  /** The newcomer has the permission that she had before, or that of all newcomers. */
  entering(others: readonly Role[], newcomer: Role): Role[] {
    const host = others.find(isHost);
    const all = [...others, newcomer];
    const wantsBack = isHost(newcomer) && !host?.isOwner;
    if (newcomer.isOwner && (!host || host.isDeputy || wantsBack)) return withHost(all, newcomer.id);
    const isLower = newcomer.isOwner || (isHost(newcomer) && host !== undefined);
    return [...others, isLower ? { ...newcomer, permission: Edit } : newcomer];
  },

  /** An owner who is here takes the place of a host who has left. */
  leaving(roles: readonly Role[], id: string): Role[] {
    const rest = roles.filter((role) => role.id !== id);
    const owner = rest.find(({ isOwner }) => isOwner);
    return owner && !rest.some(isHost) ? withHost(rest, owner.id) : rest;
  },

  /** Without a change, the host has to decide. */
  asking(roles: readonly Role[], id: string): readonly Role[] {
    const asking = roles.find((role) => role.id === id);
    if (!asking || isHost(asking)) return roles;
    if (asking.isOwner) return withHost(roles, id);
    return asking.permission === View || roles.some(isHost) ? roles : withHost(roles, id, true);
  },

  /** `by` sets the permission of one member, or of everybody except hosts and owners. */
  permitting(roles: readonly Role[], by: string, permission: RoomPermission, id?: string): readonly Role[] {
    const permitting = roles.find((role) => role.id === by);
    if (!permitting || !Object.values(RoomPermission).includes(permission)) return roles;
    if (!isHost(permitting)) return permission === Host && id === by ? rolesAfter.asking(roles, by) : roles;
    if (permission === Host) return roles.some((role) => role.id === id) ? withHost(roles, id!) : roles;
    return roles.map((role) => {
      const isMeant = (id === undefined || role.id === id) && !isHost(role) && !role.isOwner;
      return isMeant ? { ...role, permission } : role;
    });
  },
};

function isHost({ permission }: Role): boolean {
  return permission === Host;
}

/** The host can give up her role only by handing it over: without a host, permissions could never be changed. */
function withHost(roles: readonly Role[], id: string, isDeputy = false): Role[] {
  return roles.map((role) => {
    if (role.id === id) return { ...role, permission: Host, isDeputy };
    return isHost(role) ? { ...role, permission: Edit, isDeputy: false } : role;
  });
}
