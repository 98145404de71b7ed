/**
 * Supplies the question that is asked before a link signs the app in to an account. The English
 * text stands alone as the fallback, and the other languages sit in a map keyed by language code.
 * A caller passes a code and gets back a complete question, so it needs no check for a missing
 * one.
 */
export interface SignInQuestion {
  message: string
  detail: string
  /**
   * The tuple fixes two buttons in this order, so an index tells the choice: 0 signs in, 1
   * cancels.
   */
  buttons: [signIn: string, cancel: string]
}

/**
 * English is not in the map; asking for "en" reaches it through the fallback.
 */
const en: SignInQuestion = {
  message: 'Sign in with this link?',
  detail:
    'A link wants to sign Quillmere in to an account. Go on only if you have just signed in on the web site yourself.',
  buttons: ['Sign In', 'Cancel'],
}

/**
 * `satisfies` checks each entry against the question's shape, so a missing text or a third button
 * does not compile.
 */
const QUESTIONS = new Map<string, SignInQuestion>(
  Object.entries({
    zh: {
      message: '要通过此链接登录吗？',
      detail: '有链接请求让 Quillmere 登录某个账户。请仅在你本人刚刚在网站上登录过时继续。',
      buttons: ['登录', '取消'],
    },
    fr: {
      message: 'Se connecter avec ce lien ?',
      detail:
        'Un lien veut connecter Quillmere à un compte. Ne continuez que si vous venez de vous connecter sur le site.',
      buttons: ['Se connecter', 'Annuler'],
    },
    es: {
      message: '¿Iniciar sesión con este enlace?',
      detail:
        'Un enlace quiere conectar Quillmere a una cuenta. Continúa solo si acabas de iniciar sesión en el sitio web.',
      buttons: ['Iniciar sesión', 'Cancelar'],
    },
    ru: {
      message: 'Войти по этой ссылке?',
      detail:
        'Ссылка предлагает войти в учётную запись в Quillmere. Продолжайте, только если вы сами только что вошли на сайте.',
      buttons: ['Войти', 'Отмена'],
    },
    de: {
      message: 'Mit diesem Link anmelden?',
      detail:
        'Ein Link möchte Quillmere bei einem Konto anmelden. Fahren Sie nur fort, wenn Sie sich soeben selbst auf der Website angemeldet haben.',
      buttons: ['Anmelden', 'Abbrechen'],
    },
    ja: {
      message: 'このリンクでサインインしますか？',
      detail:
        'リンクが Quillmere をアカウントにサインインさせようとしています。ご自身でウェブサイトにサインインした直後の場合にのみ続けてください。',
      buttons: ['サインイン', 'キャンセル'],
    },
    ko: {
      message: '이 링크로 로그인하시겠습니까?',
      detail: '링크가 Quillmere를 계정에 로그인시키려고 합니다. 방금 웹 사이트에서 직접 로그인한 경우에만 계속하세요.',
      buttons: ['로그인', '취소'],
    },
  } satisfies Record<string, SignInQuestion>),
)

/**
 * The code must match a key exactly: "ko" gives Korean, while "ko-KR" and an empty string give
 * English.
 */
export function getSignInQuestion(language: string): SignInQuestion {
  return QUESTIONS.get(language) ?? en
}
