/*
 * Renders the shelf of components that show content: badges, a card, a table, an empty state, tabs
 * and resizable panels. Everything is fixed sample data, and the shelf keeps no state of its own;
 * which tab is open is left to the Tabs components, which start from their default values. Text
 * placed between tags is translated here with t before it is handed over.
 */
import { Badge, type BadgeProps, badgeVariants } from '@renderer/components/display/badge'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@renderer/components/display/card'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { Progress } from '@renderer/components/display/progress'
import { Skeleton } from '@renderer/components/display/skeleton'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@renderer/components/display/table'
import { ResizableHandle, ResizablePanel, ResizablePanelGroup } from '@renderer/components/layout/resizable'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { AudioLines } from 'lucide-react'
import { Row, Shelf } from './shelf'

/**
 * Read from the style definition, so a new badge variant is shown without a change here. Each name
 * serves as the React key and as the text on the badge.
 */
const BADGES = Object.keys(badgeVariants.variants.variant) as BadgeProps['variant'][]

/**
 * A tab's trigger and its content are paired by value, so both must be renamed together. In the
 * second example Tabs wraps the whole panel group, which lets the list in the left panel switch
 * the content in the right one. Its fixed height of h-24 matters: the scroll area fills it with
 * h-full, and the text is repeated five times to overflow it. The column of durations has the same
 * w-24 on its header and its cells, so that both ask for one width.
 */
export function Displays() {
  // The sample.* keys resolve only because main.tsx adds their texts to the translator before the
  // first render.
  const t = useI18n()
  return (
    <Shelf name="Displays">
      <Row>
        {BADGES.map((variant) => (
          <Badge key={variant} variant={variant}>
            {variant}
          </Badge>
        ))}
      </Row>
      <Card>
        <CardHeader>
          <CardTitle>{t('sample.model')}</CardTitle>
          <CardDescription>{t('sample.help')}</CardDescription>
        </CardHeader>
        <CardContent className="space-y-3">
          <Progress aria-label="Download" value={30} />
          <Skeleton className="h-4 w-2/3" />
        </CardContent>
      </Card>
      <Tabs defaultValue="table">
        <TabsList>
          <TabsTrigger value="table">{t('common.result')}</TabsTrigger>
          <TabsTrigger value="empty">{t('common.more')}</TabsTrigger>
        </TabsList>
        <TabsContent value="table">
          <Table>
            <TableHeader>
              <TableRow>
                <TableHead>{t('sample.title')}</TableHead>
                <TableHead className="w-24">{t('common.duration')}</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody scrollable maxHeight={300}>
              {['Team meeting', 'Interview'].map((name) => (
                <TableRow key={name}>
                  <TableCell>{name}</TableCell>
                  <TableCell className="w-24 tabular-nums">00:12:05</TableCell>
                </TableRow>
              ))}
            </TableBody>
          </Table>
        </TabsContent>
        <TabsContent value="empty">
          <DialogEmptyState
            icon={<AudioLines size={28} />}
            title={t('common.media.emptyState.title')}
            description={t('common.media.emptyState.description')}
            actionLabel={t('common.media.emptyState.selectFiles')}
            onAction={() => undefined}
          />
        </TabsContent>
      </Tabs>
      <Tabs orientation="vertical" defaultValue="model" className="h-24 overflow-hidden rounded-xl border">
        <ResizablePanelGroup>
          <ResizablePanel className="bg-sidebar p-2">
            <TabsList>
              <TabsTrigger value="model">{t('common.audio')}</TabsTrigger>
              <TabsTrigger value="advanced">{t('common.video')}</TabsTrigger>
            </TabsList>
          </ResizablePanel>
          <ResizableHandle aria-label="Side bar width" />
          <ResizablePanel>
            <TabsContent value="model" className="h-full">
              <ScrollArea type="auto" className="h-full">
                <p className="p-3">{t('sample.consequence').repeat(5)}</p>
              </ScrollArea>
            </TabsContent>
            <TabsContent value="advanced" />
          </ResizablePanel>
        </ResizablePanelGroup>
      </Tabs>
    </Shelf>
  )
}
