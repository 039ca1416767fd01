import { page } from '../../navigation/page_state'
import { AppBar, Next, TextButton } from '../../widget/bars'
import { CheckedOptions } from '../../widget/checked_options'
import { Glyph } from '../../widget/icons/glyph'
import { permissionOptions } from '../../widget/post_visibility'
import frame from './add_media_page.module.css'
import styles from './media_permission_page.module.css'
import { MediaPermissionPageState, pickers } from './media_permission_page_state'

export const MediaPermissionPage = page(MediaPermissionPageState, ({ state }) => (
  <div class={frame.page}>
    <AppBar
      title="选择发布范围"
      leadingWidth={85}
      leading={<TextButton text="取消" onTap={() => state.pop()} />}
      actions={<Next text="确定" fontSize={14} onTap={() => state.confirm()} />}
    />
    <main class={styles.choices}>
      <CheckedOptions
        label="发布范围"
        options={permissionOptions}
        selected={state.choice.permissionType}
        onSelect={kind => state.select(kind)}
      >
        {state.lists.map(list => (
          <button key={list} class={styles.pick} onClick={() => void state.pick(list)}>
            <i>
              <Glyph name="add" size={14} color="#fff" />
            </i>
            {pickers[list].label}
            {state.summaries[list] && <small>{state.summaries[list]}</small>}
          </button>
        ))}
      </CheckedOptions>
    </main>
  </div>
))
