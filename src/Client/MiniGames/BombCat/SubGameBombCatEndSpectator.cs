/*
 * Lists the players of a finished round, lowest rank number first, by copying a hidden template
 * row for each one. It then listens for game pushes and closes itself at the first one whose phase
 * isn't Settle. OnClosed dispatches an event, whichever way the window was closed.
 */
using DefProto;

namespace Client;

/// <summary>The window that shows spectators the ranking after a round of Bomb Cat.</summary>
public sealed class SubGameBombCatEndSpectator : UIPopWindow
{
    public SubGameBombCatEndSpectatorItem itemTemplate;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var template = itemTemplate.Object;
        template.IsActive = false;
        var players = SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.BombCatInfoData?.Players.Values;
        // With no current game or no round data, the window still opens, but without rows.
        foreach (var player in players?.OrderBy(player => player.Rank) ?? Enumerable.Empty<DefProto.BombCat.Types.Player>())
        {
            var made = template.CopyTo(template.Parent);
            made.IsActive = true;
            made.Get<SubGameBombCatEndSpectatorItem>()!.SetData(player);
        }
        EventDispatcher.Instance.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatInfoPush, CloseWhenRoundBegins);
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatEndSpectator);
    }

    public void OnClickClose() => Close();

    private void CloseWhenRoundBegins(SCBombCatInfoPush push)
    {
        if (push.Phase != DefProto.BombCat.Types.Phase.Settle) Close();
    }
}
