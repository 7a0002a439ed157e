namespace Client.Tests.Park;

public sealed class ScreenTests
{
    [Fact]
    public void The_notice_board_is_marked_from_nearby_and_read_by_a_click()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(UIManager.Instance.ClearPopUpWindows);
        var board = anna.World.Find("ParkNotice")!;
        var tip = anna.Do(() => MainUI.Instance!.GetInteractiveTip(board))!;
        foreach (var (distance, isShown) in ((float, bool)[])[(12.1f, false), (11.9f, true), (12.1f, false), (8, true)])
        {
            anna.Do(() => anna.Self!.ForceSetPosition(board.Transform.Position - new Vector3(0, 0, distance)));
            park.Run();
            Assert.Equal(isShown, tip.Object.IsActive);
        }
        anna.Do(() => tip.Get<Button>()!.Invoke());
        park.Run(1);
        Assert.NotEmpty(Assert.IsType<UIParkNotice>(anna.Window).msg.Value);
    }
}
