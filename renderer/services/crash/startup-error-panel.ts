import { BUILD } from '@shared/build-settings'

// Texts, styles and components may be the very things that failed to load, so the panel brings its own.

type CrashEscape = typeof import('./crash-escape')

interface PanelAction {
  name: string
  label: string
  working: string
  done: string
  failed: string
  run(crashEscape: CrashEscape): Promise<unknown>
}

const STYLES = {
  backdrop:
    'position:fixed;inset:0;display:flex;overflow:auto;padding:16px;background:#121318;color:#ececee;font-family:system-ui,sans-serif',
  card: 'margin:auto;width:100%;max-width:640px;box-sizing:border-box;padding:20px;border:1px solid #2e3036;border-radius:12px;background:#1c1d21',
  headline: 'margin:0;font-size:16px;font-weight:600',
  hint: 'margin:8px 0 12px;font-size:13px;color:#a2a6af',
  message:
    'margin:0;max-height:160px;overflow:auto;padding:12px;border-radius:8px;background:#121318;font:12px ui-monospace,monospace;white-space:pre-wrap;overflow-wrap:anywhere',
  row: 'display:flex;flex-wrap:wrap;gap:8px;margin-top:12px',
  button:
    'padding:6px 12px;border:1px solid #3f424a;border-radius:6px;background:#2b2d32;color:inherit;font-size:13px;cursor:pointer',
  status: 'min-height:16px;margin:12px 0 0;font-size:12px;color:#a2a6af',
}

/** Text children become text nodes, so nothing in an error message is ever read as markup. */
function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, style: string, ...children: (Node | string)[]) {
  const node = document.createElement(tag)
  node.style.cssText = style
  node.append(...children)
  return node
}

function panelActions(title: string, error: unknown): PanelAction[] {
  const scope = `child-window.startup-error.${title}`
  const copy: PanelAction = {
    name: 'copy',
    label: '复制诊断',
    working: '复制中...',
    done: '诊断信息已复制到剪贴板。',
    failed: '复制失败，请手动复制错误信息。',
    run: async (ways) => ways.copyTextWithFallback(await ways.buildCrashDiagnosticsText({ scope, error })),
  }
  const logs: PanelAction = {
    name: 'logs',
    label: '打开日志目录',
    working: '打开中...',
    done: '已尝试打开日志目录。',
    failed: '打开日志目录失败。',
    run: (ways) => ways.openLogDirectory(),
  }
  const help: PanelAction = {
    name: 'report',
    label: '反馈/帮助',
    working: '打开中...',
    done: '已打开帮助页面。',
    failed: '打开帮助页面失败。',
    run: (ways) => ways.openSupportPage(),
  }
  return BUILD.websiteUrl ? [copy, logs, help] : [copy, logs]
}

/** Replaces everything in `root` with a panel that says why the window did not start and offers ways out. */
export function renderChildWindowStartupError(root: Element, { title, error }: { title: string; error: unknown }) {
  const idPrefix = `startup-error-${Date.now().toString(16)}`
  const status = Object.assign(element('p', STYLES.status), { id: `${idPrefix}-status`, role: 'status' })
  const button = (name: string, label: string, onclick: () => unknown) =>
    Object.assign(element('button', STYLES.button, label), { id: `${idPrefix}-${name}`, onclick })

  const buttons = panelActions(title, error).map((action) => {
    const node = button(action.name, action.label, async () => {
      Object.assign(node, { disabled: true, textContent: action.working })
      try {
        await action.run(await import('./crash-escape'))
        status.textContent = action.done
      } catch {
        status.textContent = action.failed
      }
      Object.assign(node, { disabled: false, textContent: action.label })
    })
    return node
  })
  const reload = button('reload', '重载窗口', () => location.reload())

  const card = element(
    'div',
    STYLES.card,
    element('h1', STYLES.headline, `${title} 初始化失败`),
    element('p', STYLES.hint, '请重启应用后重试，若问题持续请查看应用日志。'),
    element('pre', STYLES.message, error instanceof Error ? error.message || error.name : String(error)),
    element('div', STYLES.row, ...buttons, reload),
    status,
  )
  root.replaceChildren(element('div', STYLES.backdrop, card))
}
