export interface Membership {
    /** The page from which people let the cloud fail. */
    address: string;
    /** What the suite is to read. */
    settingsFile: string;
    /** The cloud's own page for an address on the maker's public sites. */
    standIn(address: string): string | undefined;
    /** The cloud ends with its last member. */
    leave(): Promise<void>;
}
/**
 * Joins the cloud that all copies of the suite on this computer share; its file lies in the folder. The first copy runs
 * it. When that copy ends, however it ends, another one takes over on the same port and from the same file.
 */
export declare function joinCloud({ folder }: {
    folder: string;
}): Promise<Membership>;
