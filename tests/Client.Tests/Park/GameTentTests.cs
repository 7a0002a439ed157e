/*
 * Lets a player walk into the entrance of the game tent and checks that she can move again after
 * she has looked at a game and closed the windows.
 */
namespace Client.Tests.Park;

public sealed class GameTentTests
{
    [Fact]
    public void Player_can_leave_the_game_tent_without_choosing_a_game()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() => UIManager.Instance.ClearPopUpWindows());
        var entrance = anna.World.Find("world/env/RomanticPark/Facilities/GameHouse/DoubleParkourEntrance")!.Transform.Position;
        anna.Do(() =>
        {
            // Starts three units to the side, so that Anna enters by walking.
            anna.Self!.ForceSetPosition(entrance with { X = entrance.X - 3, Y = 0.2f });
            anna.Self!.GoToPosition(entrance with { Y = 0 }, null);
        });
        park.RunUntil(() => anna.Window is UIInteractionSelect);
        Assert.True(anna.Self!.IsFrozen);
        park.Run(1);

        anna.Press(((UIInteractionSelect)anna.Window!).OnClickMatchGame);
        park.Run(1);
        var game = Assert.IsType<UIMatchGame>(anna.Window);
        Assert.Equal("立体消消乐", game.m_TitleText.Value);
        // The first close leaves the game's window, and the second leaves the selection behind it.
        anna.Press("close");
        park.Run(1);
        anna.Press("close");
        park.Run(1);
        Assert.Null(anna.Window);
        Assert.False(anna.Self!.IsFrozen);
    }
}
