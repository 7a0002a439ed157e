/*
 * Lays start parameters given as JSON over preset ones and checks what HostAppInfo makes of them:
 * an entry takes effect only when its name and type both fit, and otherwise the earlier value
 * stays.
 */
using System.Text.Json;

namespace Client.Tests.Session;

public sealed class StartParametersTests
{
    [Fact]
    public void Start_parameters_are_ignored_when_their_name_or_type_is_wrong()
    {
        using var given = JsonDocument.Parse("""
            {"account": "1001", "clientTpye": 2, "clientType": 1, "ComParam": "",
             "sourceType": "channel_10", "pubRoomId": "public", "gameRoomId": "own",
             "startupType": 1, "initGameId": 20000001, "sceneType": "park", "RTC_APPID": -1, "biz": null, "token": 5}
            """);
        using var stage = new Stage(
            host: new TestHostApp { Start = new StartParameters { token = "secret", nick_name = "anna" }.WithValuesFrom(
                given.RootElement) });
        var info = HostAppInfo.Instance;
        // Read before InitAccountInfo, so that the last assertion can show that the call left it
        // alone.
        var defaultAppId = info.rtcAppid;
        info.InitAccountInfo();
        Assert.Equal(("1001", "secret", "anna"), (info.account, info.token, info.nick_name));
        Assert.Equal(("b", "fennik", "{}"), (info.client_type, info.biz, info.comParam));
        // Both room ids are given here, and "public" from pubRoomId wins over "own".
        Assert.Equal((StartupType.GameRoom, 20000001, "public"), (info.CurrentStartupType, info.GameId, info.GameRoomId));
        Assert.Equal((-1, defaultAppId), (info.initSceneType, info.rtcAppid));
    }
}
