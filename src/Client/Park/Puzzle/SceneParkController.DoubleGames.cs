namespace Client;

/// <summary>The tent with the games for two.</summary>
public sealed partial class SceneParkController
{
    /// <summary>Asks for a group of the player's own; the server's answer opens its window.</summary>
    public static void CreateParkourGroup(DefProto.Game.Types.Type mode, SelfPlayer self) => MatchGroupController.Instance.CreateNewGroup(mode, null, (_, _) =>
    {
        Util.ShowFlyText("创建失败，请重试");
        if (self.IsAlive()) self.UnFreeze();
    });

    [Zone("DoubleParkourEntrance")]
    private void QueryPlayDoubleParkour(SelfPlayer self, Collider entrance)
    {
        var away = Maths.Normalize((self.Transform.Position - entrance.Transform.Position) with { Y = 0 });
        self.ForceSetPosition(self.Transform.Position + (away == default ? -self.Transform.Forward : away));
        self.Freeze();
        if (self.CheckSelfCanInteractable()) UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect);
        else self.UnFreeze();
    }
}
