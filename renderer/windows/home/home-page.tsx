import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'

export function HomePage() {
  const t = useI18n()
  return (
    <div className="flex h-full flex-col overflow-y-auto">
      <div className="mx-auto flex w-full max-w-4xl flex-1 select-none flex-col gap-4 px-10 pt-10 pb-10">
        <div className="mb-2">
          <h1 className="font-semibold text-2xl tracking-tight">{t(I18nKey.home.title)}</h1>
          <p className="mt-1.5 text-muted-foreground">{t(I18nKey.home.subtitle)}</p>
        </div>
      </div>
    </div>
  )
}
