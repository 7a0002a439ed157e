using System.Collections;
using DefProto;
using DuelState = DefProto.SCDuelStatePush.Types.DuelState;

namespace Client;

/// <summary>Shows the rounds and results of all duels in the scene.</summary>
public sealed partial class DuelDataManager
{
    private const string Effects = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/";
    private const float MinRoundTime = 2;
    private const int ExitDelay = 4000;
    private const int PunishDelay = 2000;

    public IEnumerator DuelActionFlow(SCDuelStatePush push)
    {
        var isSelfDuel = push.GameId == DuelGameID;
        var isFinished = push is { State: DuelState.Dsfinish, Result: not null };
        if (!isFinished || push.Result is { IsSurrendered: false, IsOverTime: false })
        {
            DuelActionRunningDict[push.GameId] = true;
            if (isSelfDuel && FindDuelPanel() is { } waiting)
            {
                // The skill selection may still be open, because the server chooses a skill for players who run out of time.
                waiting.HideSKillPanel();
                waiting.HideTipText();
            }
            yield return Wait.Seconds(ShowRound(push, isSelfDuel));
            DuelActionRunningDict[push.GameId] = false;
        }
        if (!isSelfDuel) ShowCoinsAndBalloons(push);
        if (push.State != DuelState.Dsfinish)
        {
            // Check that the player is still in the duel, because someone may have given up while the round was shown.
            if (isSelfDuel && GameManager.Instance.selfPlayer is { IsInDuel: true } && FindDuelPanel() is { } panel)
            {
                panel.UpdateState();
                panel.ShowSkillPanel();
            }
            yield break;
        }
        while (DuelActionRunningDict.GetValueOrDefault(push.GameId)) yield return null;
        Finish(push, isSelfDuel);
    }

    /// <summary>Shows how many balloons a skill has taken or restored in the player's own duel.</summary>
    public void ShowSkillImpact(bool isSelfDuel, SCDuelStatePush.Types.Player? skillUser)
    {
        if (isSelfDuel && skillUser is not null) FindDuelPanel()?.UpdateSkillImpact(skillUser.TargetUid, skillUser.TargetBalloonChanged);
    }

    private static void ShowCoinsAndBalloons(SCDuelStatePush push)
    {
        foreach (var (uid, record) in push.Players)
            GameManager.Instance.GetPlayer(uid)?.playerTip?.ShowDuelState(record.Coin, record.BalloonCount);
    }

    /// <summary>Runs an action after a delay, unless the player has left the scene by then.</summary>
    private static void RunAfter(float seconds, Action action) => GameManager.Instance.selfPlayer?.RunAfter((int)(seconds * 1000), action);

    private UIDuelPanel? FindDuelPanel() => duelPanel.IsAlive() ? duelPanel : null;

    /// <summary>Shows the skills that both players have chosen for a round. Returns the length of the animation, in seconds.</summary>
    private float ShowRound(SCDuelStatePush push, bool isSelfDuel)
    {
        var records = push.Players.Values.ToList();
        var players = GameManager.Instance.GetPlayers(push.Players.Keys);
        if (players is not [{ } first, { } second]) return MinRoundTime;
        var firstMove = new DuelMove(first, second, records[0], records[1], isSelfDuel);
        var secondMove = new DuelMove(second, first, records[1], records[0], isSelfDuel);
        return MathF.Max(MathF.Max(MinRoundTime, ShowSkill(firstMove)), ShowSkill(secondMove));
    }

    private void Finish(SCDuelStatePush push, bool isSelfDuel)
    {
        RemoveDuelFlag(push.GameId);
        if (push.Result is { WinPlayerId: not 0 } result)
        {
            var winner = GameManager.Instance.GetPlayer(result.WinPlayerId);
            var loser = GameManager.Instance.GetPlayer(push.Players.Keys.LastOrDefault(uid => uid != result.WinPlayerId));
            if (winner is not null) ShowVictory(winner, loser);
            if (loser is not null) PunishLoser(loser, result);
        }
        else
        {
            foreach (var uid in push.Players.Keys) PlayerExitDuel(GameManager.Instance.GetPlayer(uid));
        }
        if (!isSelfDuel) return;
        if (FindDuelPanel() is { } panel)
        {
            panel.Close();
            panel.Release();
        }
        // Clearing the ID stops the duel panel from opening after the duel has ended.
        (duelPanel, DuelGameID) = (null, 0);
        // An empty result is shown as a draw.
        UIManager.Instance.OpenLevelWindow(UIDef.UIDuelSettlement, args: push.Result ?? new SCDuelStatePush.Types.Result());
    }

    private void ShowVictory(Player winner, Player? loser)
    {
        winner.PlayTriggerAnim("DuelPunish");
        winner.RunAfter(ExitDelay, () => PlayerExitDuel(winner));
        if (loser is null) return;
        var start = winner.Transform.Position + Vector3.UnitY * (winner.GetPlayerHeight() * 0.7f) + winner.Transform.Forward * 0.5f;
        var end = loser.Transform.Position + Vector3.UnitY * (loser.GetPlayerHeight() * 0.5f);
        SoundManager.Instance.PlayEffectMusic("Assets/Art_Demo/Environment/PK/Sound/offset.mp3", range: 25, position: (start + end) / 2);
        DuelEffectCommonBullet.Play(start, start, 1, Effects + "PowerOrbBlue2.prefab");
        DuelEffectCommonBullet.Play(start, end, 1, Effects + "PowerOrbBlue3.prefab", delay: 1);
    }

    private void PunishLoser(Player loser, SCDuelStatePush.Types.Result result)
    {
        loser.RunAfter(ExitDelay, () => PlayerExitDuel(loser));
        loser.RunAfter(PunishDelay, () =>
        {
            Transform(loser, result);
            DuelEffectCommonBullet.Play(loser.Transform.Position, loser.Transform.Position, 3, Effects + "explosionSmoke.Prefab");
        });
    }

    private static void Transform(Player loser, SCDuelStatePush.Types.Result result)
    {
        loser.SetDuelPunishAvatar(result.PunishId);
        loser.IsInDuelPunish = true;
        loser.RunAfter((int)result.PunishDuration, () =>
        {
            loser.IsInDuelPunish = false;
            loser.SetAvatar(loser.avatarID, true);
        });
    }
}
