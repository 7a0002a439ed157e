/*
 * Takes the scene from the end of a level to a clean start of the next. Win and Lose block taps,
 * turn the camera to the row and open a window after a delay, and the delayed steps ask
 * IsStillAtLevelEnd first, because the state may have changed meanwhile. The owner's buttons only
 * send requests. When an update with the running state comes back, OnPuzzleUpdated calls
 * ResetLevel and then SetUpLevel.
 */
using DefProto;
using EState = DefProto.EliminateDef.Types.EState;

namespace Client;

/// <summary>Shows the end of a puzzle level, and begins the next one.</summary>
public sealed partial class SceneEliminateController
{
    private const int LookAtMiddleTime = 2500;
    private const int WinDelay = 1000;
    private const int WindowDelay = 3000;
    /// <summary>
    /// The centre of the row, whose places run from 0 to 6.
    /// </summary>
    private const int MiddlePlace = 3;

    private UIPopWindow? m_WinWindow;
    private UIPopWindow? m_LostWindow;

    /// <summary>
    /// Looked up on each use, because the mate may have gone by the time a delay ends.
    /// </summary>
    private static Player? Mate => GameManager.Instance.GetPlayer(Data.OtherPlayerUid);

    private void Win(SCEliminateInfoPush push)
    {
        // OnClickPuzzleItem ignores taps while this is false. SetUpLevel sets it to true again.
        Data.CanMove = false;
        TurnCameraToMiddle();
        RunAfter(WinDelay, () =>
        {
            if (!IsStillAtLevelEnd(push)) return;
            PlaySound("Win");
            SetWinEffectState(true);
            GameManager.Instance.selfPlayer?.WinAction();
            Mate?.WinAction();
            RunAfter(WindowDelay, () =>
            {
                // Comes before the check, so that the effect ends even if the level has changed.
                // The window opens 1000 + 3000 = 4000 ms after the push, but after 3000 ms in
                // Lose.
                SetWinEffectState(false);
                if (IsStillAtLevelEnd(push)) OpenWinWindow(push);
            });
        });
    }

    private void Lose(SCEliminateInfoPush push)
    {
        Data.CanMove = false;
        TurnCameraToMiddle();
        PlaySound("Lost");
        GameManager.Instance.selfPlayer?.LoseAction();
        Mate?.LoseAction();
        RunAfter(WindowDelay, () =>
        {
            if (IsStillAtLevelEnd(push)) OpenLostWindow(push);
        });
    }

    /// <summary>Returns whether both players are still in the puzzle, and no other level has begun.</summary>
    private bool IsStillAtLevelEnd(SCEliminateInfoPush push) =>
        Data.CurrentEliminateInfoPush is { } now && now.State == push.State && now.Level == push.Level;

    private void OpenWinWindow(SCEliminateInfoPush push)
    {
        // On the highest level the texts offer the same level again. If MaxLevel is 5, a win on
        // level 4 and a win on level 5 both ask about LV5.
        var isLast = push.Level == push.MaxLevel;
        var data = CreateWindowData(push, isLast ? "再次挑战" : "继续挑战");
        (data.Title, data.Info) = ("挑战成功！", isLast ? $"是否再次挑战难度LV{push.Level}" : $"是否继续挑战难度LV{push.Level + 1}");
        UIManager.Instance.OpenPopWindow(UIDef.EliminateWin, window => m_WinWindow = window, data);
    }

    private void OpenLostWindow(SCEliminateInfoPush push)
    {
        var data = CreateWindowData(push, "重新挑战");
        (data.Title, data.Info, data.TipInfo) = ("挑战失败！", $"是否重新挑战难度LV{push.Level}", "（凑齐三件相同物品即可消除）");
        UIManager.Instance.OpenPopWindow(UIDef.EliminateLost, window => m_LostWindow = window, data);
    }

    /// <summary>
    /// Gives the buttons just to the owner, so that one player decides for both. Continuing doesn't
    /// close the window here: ResetLevel closes it for each player when the next level arrives.
    /// </summary>
    private static UIEliminateEnd.UIEliminateData CreateWindowData(SCEliminateInfoPush push, string continueText) =>
        push.OwnerPlayerId == DataManager.Instance.uid
        ? new()
        {
            LeftBtnInfo = new() { Info = continueText, OnClickAction = () => GameService.Instance.OnCSEliminateContinue() },
            RightBtnInfo = new()
            {
                Info = "暂时离开",
                OnClickAction = () => GameService.Instance.OnCSEliminateExit(EliminateDataManager.GoToPark)
            },
        }
        // Let the waiting player close the window, because they may want to leave the puzzle.
        : new() { WaitInfo = "等待队友进行选择", IsShowCloseBtn = true };

    private void ResetLevel()
    {
        ResetPlayerPos();
        // OnPuzzleUpdated reads this right after the reset, and null sends it to SetUpLevel
        // instead of UpdateMiddleItems.
        Data.RecordLastInfo = null;
        Data.SelectEliminageItem = null;
        GameManager.Instance.mainUI?.canvasInput.SetInputBtnState(true, false, true, false);
        foreach (var item in m_EliminateItemDic.Values) Util.DestroySceneObject(item);
        m_EliminateItemDic.Clear();
        SetWinEffectState(false);
        foreach (var window in (UIPopWindow?[])[m_WinWindow, m_LostWindow])
            if (window.IsAlive()) window.Close();
        (m_WinWindow, m_LostWindow) = (null, null);
    }

    /// <summary>Turns the camera to the row of items in the middle.</summary>
    private static void TurnCameraToMiddle()
    {
        if (GameManager.Instance.selfPlayer is { } self)
            CameraController.Instance?.TurnSlowly((GetMiddlePosition(MiddlePlace) - self.Transform.Position) with { Y = 0 });
    }

    /// <summary>Shows the player their own pile after they have seen the row in the middle.</summary>
    private void TurnCameraToPile(Vector3 direction) => RunAfter(LookAtMiddleTime, () =>
    {
        // Leaves the camera alone if the player has picked up an item during the delay.
        if (Data.SelectEliminageItem is null) CameraController.Instance?.TurnSlowly(direction);
    });

    /// <summary>Puts both players in their starting positions, facing the middle.</summary>
    private void ResetPlayerPos()
    {
        var (left, right) = m_IsNewScene
            ? (new Vector3(-24, 0, -4), new Vector3(-24, 0, -21))
            : (new Vector3(-8, 0, 0), new Vector3(8, 0, 0));
        // The smaller uid gets the left side. Both clients compare the same two uids, so they
        // agree: with 7 and 12, player 7 stands on the left on both screens. SetUpLevel must have
        // collected the uids before.
        var isLeft = DataManager.Instance.uid == m_MinPlayerUid;
        GameManager.Instance.GetPlayer(isLeft ? m_MaxPlayerUid : m_MinPlayerUid)?.ForceSetPosition(isLeft ? right : left);
        if (GameManager.Instance.selfPlayer is not { } self) return;
        self.ForceSetPosition(isLeft ? left : right);
        self.ForceSetRotation(m_IsNewScene ? isLeft ? 180 : 0 : isLeft ? 90 : 270);
        CameraController.Instance?.SetEliminateView(self.Transform.Forward);
        // Without the new scene, the pile lies behind the player: the left one starts at x = -19
        // and its player stands at x = -8, facing the middle.
        if (!m_IsNewScene) TurnCameraToPile(-self.Transform.Forward);
    }
}
