/*
 * Lets the player choose a command to teach, and marks commands as locked until the friendship
 * level is high enough. The cards are filled on opening and refreshed by two events, one for the
 * dog's data and one for the taught commands. A click passes through the checks in
 * TryRecordCommand and RecordCommand, and StartTraining then dispatches PetDogTraingingSet and
 * closes the window.
 */
using CommandType = DefProto.PetHouse.Types.CommandType;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>The list of the six commands that a dog can learn. It shows which ones each partner has already taught it.</summary>
public sealed class UIDogTrain : UIPopWindow
{
    /// <summary>
    /// The order matters: the card at index i shows the command with the value i + 1, so index 0
    /// belongs to value 1.
    /// </summary>
    public UIDogTrainItem[] m_UIDogTrainItem = [];

    /// <summary>
    /// Kept so that OnClosed can close the dialog too. Otherwise, its answer could still start a
    /// training after this list is gone.
    /// </summary>
    private UIMsgSecondaryConfirm? question;

    private static PetDataManager Pets => PetDataManager.Instance;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        InitDogTrainItem();
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, PetDogInfoUpdate);
        EventDispatcher.Instance.AddListener(EventType.PetDogTrainingMapUpdate, PetDogTrainingMapUpdate);
    }

    /// <summary>Also closes the dialog that asks whether to replace a command.</summary>
    public override void OnClosed()
    {
        base.OnClosed();
        question?.Close();
    }

    public void InitDogTrainItem()
    {
        PetDogTrainingMapUpdate();
        PetDogInfoUpdate();
    }

    public void PetDogTrainingMapUpdate()
    {
        var data = DataManager.Instance;
        for (var i = 0; i < m_UIDogTrainItem.Length; i++)
        {
            var command = (CommandType)(i + 1);
            m_UIDogTrainItem[i].SetOrderInfo(0, Pets.HasInputPetCommand(data.uid, command) ? "您的指令已录入" : "您的指令未录入");
            m_UIDogTrainItem[i].SetOrderInfo(1, Pets.HasInputPetCommand(data.CPId, command) ? "CP的指令已录入" : "CP的指令未录入");
        }
    }

    public void PetDogInfoUpdate()
    {
        if (Pets.PetDogData is { } dog) SetUnLockState(dog.MaxRelationLevel);
        // The list closes by itself once the dog is being washed or walked.
        if (Pets.PetHouseInfo?.SubModel is SubModelType.SmtBathe or SubModelType.SmtWalkies) Close();
    }

    /// <summary>
    /// A command without a table row stays locked. If a row needs level 3, a dog at level 3 has it
    /// unlocked, and one at level 2 doesn't.
    /// </summary>
    public void SetUnLockState(int friendshipLevel)
    {
        foreach (var item in m_UIDogTrainItem)
            item.SetContionState(
                TableManager.Instance.GetPetTrainingByID(item.ConfigID) is not { } row || friendshipLevel < row.RelationLevel);
    }

    public void OnClickCallBtn()
    {
        // Calling the dog skips the unlock check that the other five commands go through.
        if (!IsInteractive()) RecordCommand(CommandType.CtCall);
    }

    public void OnClickSitBtn() => TryRecordCommand(CommandType.CtSitDown);

    public void OnClickCircleBtn() => TryRecordCommand(CommandType.CtTurn);

    public void OnClickHandshakeBtn() => TryRecordCommand(CommandType.CtHand);

    public void OnClickHandstandBtn() => TryRecordCommand(CommandType.CtUpend);

    public void OnClickTurnSomersaultBtn() => TryRecordCommand(CommandType.CtSomersault);

    public void OnClickExplain() => UIManager.Instance.OpenPopWindow(UIDef.PetInfoIntroduce, args: UIDogInfoIntroduce.Type.TRAINING);

    public void OnClickClose() => Close();

    private static bool IsInteractive()
    {
        if (Pets.PetHouseInfo?.Model != PetModel.PmInteractive) return false;
        Util.ShowFlyText("狗狗正在互动，请稍后再试。");
        return true;
    }

    private void TryRecordCommand(CommandType command)
    {
        if (IsInteractive()) return;
        if (Pets.IsUnlockCommand(command)) RecordCommand(command);
        else Util.ShowFlyText("亲密度不足暂未解锁", 2);
    }

    private void RecordCommand(CommandType command)
    {
        if (!Pets.HasInputPetCommand(DataManager.Instance.uid, command)) StartTraining();
        else question = DogCare.AskQuestion("当前指令已经录入完毕，重新录入会删除已有配置，是否继续？", "是", StartTraining, "否");

        void StartTraining()
        {
            // Checks again, because the dog may have become busy while the confirmation dialog was
            // open.
            if (IsInteractive()) return;
            EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, command);
            Close();
        }
    }
}
