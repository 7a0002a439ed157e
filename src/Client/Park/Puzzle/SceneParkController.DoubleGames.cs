namespace Client;

/// <summary>The tent in the park where players choose a game for two.</summary>
public sealed partial class SceneParkController
{
    /// <summary>Asks the server for a new group for a race. The group's window opens when the server answers.</summary>
    public static void CreateParkourGroup(DefProto.Game.Types.Type mode) =>
        MatchGroupController.Instance.CreateNewGroup(mode, null, (_, _) => Util.ShowFlyText("创建失败，请重试"));

    [Zone("DoubleParkourEntrance")]
    private void QueryPlayDoubleParkour(SelfPlayer self, Collider entrance)
    {
        self.StepBackFromEntrance(entrance.Transform.Position);
        if (!self.CheckSelfCanInteractable()) return;
        UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect, window =>
        {
            GameManager.Instance.BeginWindowTask(window);
            UIInteractionSelect.CloseWhenInvited(window);
        });
    }
}
