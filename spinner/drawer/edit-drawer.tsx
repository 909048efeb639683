import { AddEditList } from '../editor/index.ts';
import { EditWindow } from '../model/index.ts';
import { useSpinnerState } from '../spinner-context.ts';
import { EditScreen } from './edit-screen.tsx';
import './drawer.css';

/** Width in pixels. In a narrow window the drawer covers the whole page. */
export function drawerWidth(editWindow: EditWindow): number {
  return { [EditWindow.Empty]: 0, [EditWindow.Settings]: 288, [EditWindow.AddEditList]: 416 }[editWindow];
}

/** The drawer beside the wheel, with either the settings or the list editor. */
export function EditDrawer() {
  const editWindow = useSpinnerState((state) => state.editWindow);
  if (editWindow === EditWindow.Empty) return null;
  return (
    <aside className="edit-drawer" style={{ '--drawer-width': `${drawerWidth(editWindow)}px` }}>
      {editWindow === EditWindow.Settings ? <EditScreen /> : <AddEditList />}
    </aside>
  );
}
