using DefProto;

namespace Server.Tests;

public class AccountTests
{
    [Fact]
    public void An_account_belongs_to_its_first_secret_and_outlives_the_server()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        long uid;
        using (var test = new TestServer(folder))
        {
            var player = test.Connect();
            uid = player.Enter("阿星").User.Uid;
            player.Ask<SCUserClientSave>("user.client.save", new CSUserClientSave { Save = new ClientSave { ParkGuideViewedMaxId = { { 1, 7 } } } });
            Assert.True(test.Park.Accounts.Credit(test.Park.Find(uid)!.Account, "payment-1", 60));
        }
        using (var test = new TestServer(folder))
        {
            var other = test.Connect();
            Assert.Equal("OEB-014", other.Refused<SCLogin>("gateway.connector.login", new CSLogin { Account = "阿星", Password = "guess" }));

            var player = test.Connect();
            var user = player.Enter("阿星").User;
            Assert.Equal(uid, user.Uid);
            Assert.Equal(300001, Assert.Single(user.Roles).Avatar);
            Assert.Equal(560ul, user.Moneys[0].Amount);
            Assert.Equal(7, player.Ask<SCUserClientLoad>("user.client.load", new CSUserClientLoad()).Save.ParkGuideViewedMaxId[1]);
            Assert.False(test.Park.Accounts.Credit(test.Park.Find(uid)!.Account, "payment-1", 60));
        }
    }
}
