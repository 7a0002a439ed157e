/*
 * Announces the result of a match and sends the player back once nobody is left in it. OnOpened
 * takes the winning team's ID, builds the text, and fills the portraits with the other winners.
 * After that, OnPlayerLeave checks the number of online players whenever somebody leaves, and
 * QuitToFormTeam closes the window and goes back.
 */
namespace Client;

/// <summary>The last window of a billiards match. It shows the winners, and leads back to the lobby.</summary>
public sealed class UIBilliardSettlement : UIPopWindow
{
    public SceneObject _WinTitleObj;
    public Text _ContentTxt;
    public Text title;

    /// <summary>Portraits of all winners except the local player.</summary>
    public Image[] Heads = [];

    private static SubGameBilliard? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameBilliard>();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        // Without a number as argument the ID is 0, which selects the text about an opponent who
        // has left.
        var winnerTeamId = arg is int id ? id : 0;
        _ContentTxt.Value = winnerTeamId == 0 ? "由于对方退出游戏，即将回到组队界面" : GetResultText(Game?.GetTeamById(winnerTeamId));
        Game?.ShowWinOrLoss(Get<RoundEnding>()!, title, winnerTeamId);
        // OfType drops winners whose player data is missing. Game can't be null inside Select,
        // because the list is empty without a game.
        var winners = (Game?.GetTeamById(winnerTeamId)?.PlayerUids ?? []).Where(uid => uid != DataManager.Instance.uid)
            .Select(uid => Game!.GetPlayerInfo(uid)).OfType<DefProto.Billiards.Types.Player>().ToList();
        for (var i = 0; i < Heads.Length; i++)
        {
            // Switches the portrait's parent, so whatever surrounds the portrait disappears with
            // it.
            Heads[i].Object.Parent!.IsActive = i < winners.Count;
            if (i < winners.Count) FormTeamDataManager.Instance.ShowHeadPic(Heads[i], winners[i].PhotoUrl, isLaughing: true);
        }
        EventDispatcher.Instance.AddListener<long>(EventType.BilliardPlayerLeaveGame, OnPlayerLeave);
        // Checks once right away, since the others may have left before the listener was added.
        // The argument isn't used, so 0 will do.
        OnPlayerLeave(0);
    }

    public void QuitToFormTeam()
    {
        Close();
        App.QuitToGameEntry();
    }

    private string GetResultText(SubGameBilliard.Team? winner)
    {
        var own = DataManager.Instance.uid;
        var hasWon = winner?.IsMember(own) == true;
        // If the winner is unknown, the title stays as it is.
        if (winner is not null) _WinTitleObj.IsActive = hasWon;
        // A winning local player is left out here and added in front as "您". With a teammate 大熊
        // the text starts "您和大熊取得了胜利", while the losers read both winners' names. Without any
        // names it starts "游戏结束".
        var names = (winner?.PlayerUids ?? [])
            .Where(uid => !hasWon || uid != own)
            .Select(uid => Game?.GetPlayerInfo(uid)?.Nickname)
            .OfType<string>();
        var who = string.Join("和", hasWon ? names.Prepend("您") : names);
        return (who.Length > 0 ? who + "取得了胜利" : "游戏结束") + "，即将回到组队界面";
    }

    /// <summary>Returns to the lobby when all players have left the match.</summary>
    private void OnPlayerLeave(long uid)
    {
        if (Game is { OnlinePlayerCount: <= 0 }) QuitToFormTeam();
    }
}
